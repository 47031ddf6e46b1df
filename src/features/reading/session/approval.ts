import type { OpenPage } from './openPage'
import { belowZero, runChecks, type Approved, type Facts } from '../rules/checks'

/** The checks of a save, as the reader meets them. */
export class Approval {
  /** What a question has left on the reading of the customer on screen. */
  private mark = 0

  constructor(
    private readonly page: OpenPage,
    private readonly showCamera: () => Promise<void>,
  ) {}

  /** Another customer has come. */
  forget(): void {
    this.mark = 0
  }

  /** Nothing when the reading isn't to be saved. */
  async of(facts: Facts): Promise<Approved | undefined> {
    const { profile, services } = this.page
    const { screen } = services
    let mark = this.mark
    let how: Approved['how'] = 'unasked'
    let knowsUsage = false
    let decision = runChecks(profile.checks, facts)
    while (decision.do !== 'save') {
      if (decision.do === 'refuse') {
        screen.toast({ text: decision.text })
        return undefined
      }
      mark = decision.mark ?? mark
      if (decision.do === 'photo' || decision.markStays) this.mark = mark
      if (!(await screen.ask(decision, facts))) return undefined
      if (decision.do === 'photo') {
        // The reader saves again, with the photo.
        void this.showCamera()
        return undefined
      }
      how = 'confirmed'
      knowsUsage ||= Boolean(decision.doubtsUsage)
      decision = runChecks(decision.rest, facts)
    }
    const { usage = 0 } = facts
    if (usage < 0 && !knowsUsage && !(await screen.ask(belowZero, facts))) return undefined
    return { mark, how: decision.atOnce ? 'atOnce' : how }
  }
}
