import type { ReadingServices } from '../phone/services'
import type { ReadingProfile } from '../profile'
import type { TaskRow } from '../row'

/** The estimated fee of a usage. */
export class ReadingFee {
  /** The reader is asked once a visit, not at every key. */
  private hasOffered = false

  constructor(
    private readonly profile: ReadingProfile,
    private readonly services: ReadingServices,
  ) {}

  /** '' when the usage has none or can't be priced. */
  async of(row: TaskRow, usage: number | undefined): Promise<string> {
    if (usage === undefined || usage < 0) return ''
    const { table } = this.profile.upload
    const fee = await this.services.fee?.(table, row, usage).catch(() => undefined)
    return fee ?? ''
  }

  /** Prices are missing. True when the reader has fetched them. */
  async offerPrices(): Promise<boolean> {
    const question = this.profile.liveFee?.missingPrices
    if (!question || this.hasOffered) return false
    this.hasOffered = true
    return (await this.services.screen.confirm(question)) && this.services.renewPrices()
  }
}
