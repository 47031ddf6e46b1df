import type { OpenPage } from './openPage'
import type { TaskRow } from '../row'

/** The estimated fee of the customer on screen. */
export class ReadingFee {
  /** The reader is asked once a visit, not at every key. */
  private hasOffered = false

  constructor(private readonly page: OpenPage) {}

  /** The fee of a usage, '' when it has none or can't be priced. */
  async of(row: TaskRow, usage: number | undefined): Promise<string> {
    if (usage === undefined || usage < 0) return ''
    const { table, services } = this.page
    const fee = await services.fee?.(table, row, usage).catch(() => undefined)
    return fee ?? ''
  }

  /** Shows the fee of what is typed. One that comes late never replaces that of a newer text. */
  async show(row: TaskRow): Promise<void> {
    const { state, profile } = this.page
    const { usedWater } = state
    const isPriced = usedWater !== undefined && usedWater >= 0
    if (!isPriced && profile.liveFee?.lastStays) return
    const fee = await this.of(row, usedWater)
    if (state.item?.rowid !== row.rowid || state.usedWater !== usedWater) return
    state.thisWaterFee = fee
    if (isPriced && !fee) await this.offerPrices(row)
  }

  private async offerPrices(row: TaskRow): Promise<void> {
    const { profile, services } = this.page
    const question = profile.liveFee?.missingPrices
    if (!question || this.hasOffered) return
    this.hasOffered = true
    if ((await services.screen.confirm(question)) && (await services.renewPrices())) {
      await this.show(row)
    }
  }
}
