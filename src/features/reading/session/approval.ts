import { belowZero, runChecks, type Approved, type Facts } from '../rules/checks'
import type { OpenPage } from './openPage'
import type { OpenTask } from './openTask'

/** The checks of a save, as the reader meets them. Nothing when the reading isn't to be saved, or first needs a photo. */
export async function approve(
  { profile, services: { screen } }: OpenPage,
  task: OpenTask,
  facts: Facts,
): Promise<Approved | 'photo' | undefined> {
  let { mark } = task
  let how: Approved['how'] = 'unasked'
  let knowsUsage = false
  let decision = runChecks(profile.checks, facts)
  while (decision.do !== 'save') {
    if (decision.do === 'refuse') {
      screen.toast({ text: decision.text })
      return undefined
    }
    mark = decision.mark ?? mark
    if (decision.do === 'photo' || decision.markStays) task.mark = mark
    if (!(await screen.ask(decision, facts))) return undefined
    if (decision.do === 'photo') return 'photo'
    how = 'confirmed'
    knowsUsage ||= Boolean(decision.doubtsUsage)
    decision = runChecks(decision.rest, facts)
  }
  const { usage = 0 } = facts
  if (usage < 0 && !knowsUsage && !(await screen.ask(belowZero, facts))) return undefined
  return { mark, how: decision.atOnce ? 'atOnce' : how }
}
