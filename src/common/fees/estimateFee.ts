import { codeOf } from '@/common/coded'
import { roundedYuan } from '@/common/money'
import { flag, number, text } from '@/common/stored'

/** One price part of a price code: what a cubic metre costs. */
export interface PriceRow {
  code: string
  part: string
  price: string | null
}
/** The share of a mixed-use customer's water that one category takes. */
export interface ShareRow {
  rwid: string | null
  code: string
  name: string
  percent: string | null
}
/** What is left of a price tier; `tierKey` ends with the tier's price code. */
export interface QuotaRow {
  tierKey: string
  remaining: string | null
}
export interface FeeTask {
  preCopyDate: unknown
  sfhh: unknown
  sfjt: unknown
  waterType: unknown
  userState: unknown
}
export interface FeeParameters {
  /** In the order in which they were stored: of two rows for one part the later one holds. */
  prices: readonly PriceRow[]
  shares: readonly ShareRow[]
  quotas: readonly QuotaRow[]
  /** The price codes of the dictionary. */
  priceCodes: readonly string[]
}
export interface FeeReduction {
  reducstate?: unknown
  reducratio?: unknown
}

export interface BlendItem {
  lbName: string
  waterSum: number
  hwaterPrice: string
  hwaterSe: string
  hwaterTa: string
  slje: string
  wsje: string
  wtje: string
  zongjine: string
}
export interface feeEstimate {
  thisWaterNum: string
  /** Yuan with two decimals; "NaN" while the fee parameters don't cover the customer. */
  actArrayMoney: string
  blendWaterFee?: BlendItem[]
  thisWaterFeeInfo?: ''
  stepWaterPrice?: ''
}

const parts = {
  basic: '基本水费',
  sewage: '污水处理费',
  surcharge: '水费附加费',
  pressure: '二次加压费',
  resource: '水资源费',
}
type Part = keyof typeof parts

/** The stored price of each part of the given codes; undefined when there is no price at all. */
function pricesOf(codes: readonly string[], rows: readonly PriceRow[]) {
  const own = rows.filter((row) => codes.includes(row.code))
  if (!own.length) return undefined
  const priceOf = (name: string) => {
    const row = own.findLast((candidate) => candidate.part.includes(name))
    return row ? String(row.price) : '0'
  }
  return Object.fromEntries(
    Object.entries(parts).map(([part, name]) => [part, priceOf(name)]),
  ) as Record<Part, string>
}

/** Of the codes that a text may mean, the longest: "11" also holds "1". */
function longest(codes: readonly string[]): string[] {
  const length = Math.max(...codes.map((code) => code.length))
  return codes.filter((code) => code.length === length)
}

function priceCodesOf(waterType: unknown, rows: readonly PriceRow[]): string[] {
  const codes = [...new Set(rows.map((row) => row.code))].filter(Boolean)
  const own = codeOf(waterType)
  if (codes.includes(own)) return [own]
  return longest(codes.filter((code) => text(waterType).includes(code)))
}

/** Months from the previous reading to today, by the calendar; 0 without a readable date. */
function monthsSince(previous: unknown, today: Date): number {
  const [year, month] = text(previous).split('-').map(Number)
  const months = 12 * (today.getFullYear() - year) + (today.getMonth() + 1 - month)
  return months > 0 ? months : 0
}

function singlePrice(task: FeeTask, { prices }: FeeParameters, used: number): string {
  const price = pricesOf(priceCodesOf(task.waterType, prices), prices)
  if (!price) return roundedYuan(NaN)
  return roundedYuan(Object.values(price).reduce((sum, each) => sum + used * Number(each), 0))
}

/**
 * Splits whole cubic metres by the shares. What rounding adds or loses goes to the share row with
 * the largest id.
 */
function split(shares: readonly ShareRow[], used: number): number[] {
  const waters = shares.map((share) => Math.round((used * Number(share.percent)) / 100))
  const excess = waters.reduce((sum, water) => sum + water, 0) - used
  // More than rounding can explain means that the shares themselves don't make up the whole.
  if (Number.isInteger(excess) && Math.abs(excess) <= shares.length / 2) {
    const ids = shares.map((share) => number(share.rwid))
    waters[ids.indexOf(Math.max(...ids))] -= excess
  }
  return waters
}

function blend({ shares, prices }: FeeParameters, used: number, noSewage: boolean): BlendItem[] {
  const waters = split(shares, used)
  return shares.map((share, index) => {
    const price = pricesOf([share.code], prices) ?? {
      basic: 'NaN',
      sewage: 'NaN',
      surcharge: 'NaN',
    }
    const water = waters[index]
    const basic = water * Number(price.basic)
    const sewage = Number(price.sewage) * water
    const surcharge = Number(price.surcharge) * water
    return {
      lbName: share.name,
      waterSum: water,
      hwaterPrice: price.basic,
      hwaterSe: price.sewage,
      hwaterTa: price.surcharge,
      slje: roundedYuan(basic),
      wsje: roundedYuan(sewage),
      wtje: roundedYuan(surcharge),
      zongjine: roundedYuan(surcharge + (noSewage ? 0 : sewage) + basic),
    }
  })
}

/** Up to three price tiers, each used up before the next begins; the last one has no end. */
function tiered(
  { quotas, priceCodes, prices }: FeeParameters,
  used: number,
  reduction: FeeReduction,
): string {
  const tiers = quotas
    .map((quota) => ({
      left: Number(quota.remaining),
      codes: longest(priceCodes.filter((code) => code && quota.tierKey.endsWith(code))),
    }))
    .filter((tier) => tier.codes.length)
    .slice(0, 3)
  const sewageShare = flag(reduction.reducstate) ? 1 - number(reduction.reducratio) / 100 : 1
  let rest = used
  let fee = tiers.length ? 0 : NaN
  tiers.forEach((tier, index) => {
    const water = index === tiers.length - 1 ? rest : Math.min(rest, tier.left)
    rest -= water
    if (index && water <= 0) return
    const price = pricesOf(tier.codes, prices)
    if (!price) return void (fee = NaN)
    const { basic, sewage, surcharge, pressure, resource } = price
    const other = Number(basic) + Number(surcharge) + Number(pressure) + Number(resource)
    fee += water * other + water * sewageShare * Number(sewage)
  })
  return roundedYuan(fee)
}

/** What a reading would cost. An estimate for the screen: the server bills. */
export function estimateFee(
  task: FeeTask,
  parameters: FeeParameters,
  used: number,
  options: { today: Date; noSewage?: boolean; reduction?: FeeReduction },
): feeEstimate {
  const thisWaterNum = `${used}立方米`
  const isNew = text(task.userState).includes('新装')
  if (isNew || monthsSince(task.preCopyDate, options.today) > 12)
    return { thisWaterNum, actArrayMoney: singlePrice(task, parameters, used) }

  if (number(task.sfhh) > 0) {
    const blendWaterFee = blend(parameters, used, options.noSewage ?? false)
    const total = blendWaterFee.reduce((sum, item) => sum + Number(item.zongjine), 0)
    return {
      thisWaterNum,
      actArrayMoney: roundedYuan(blendWaterFee.length ? total : NaN),
      blendWaterFee,
      thisWaterFeeInfo: '',
      stepWaterPrice: '',
    }
  }
  if (number(task.sfjt) > 0)
    return { thisWaterNum, actArrayMoney: tiered(parameters, used, options.reduction ?? {}) }

  return {
    thisWaterNum,
    actArrayMoney: singlePrice(task, parameters, used),
    thisWaterFeeInfo: '',
  }
}
