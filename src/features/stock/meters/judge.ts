import type { Meter } from '@/api/warehouse'
import { isSet, text } from '@/common/stored'

export type Side = 'in' | 'out'

/** What became of a number that was scanned or typed, and why. */
export interface Judgement {
  meterNo: string
  outcome: 'taken' | 'double' | 'refused' | 'unknown' | 'waiting'
  says: string
}

/** The meters that a booking has so far, and what it may take. */
export interface BookingSoFar {
  side: Side
  meters: readonly Meter[]
  /** Why a meter doesn't belong to what the booking is for, beside the others; '' when it does. */
  misfit?(meter: Meter, others: readonly Meter[]): string
}

/** Chinese words, white space and commas stand between the numbers of a code. */
export const numbersIn = (code: string): string[] => [
  ...new Set(code.split(/[\u4e00-\u9fa5\s,]+/).filter(Boolean)),
]

/** All that could be a meter's number in a refusal of the warehouse: there it stands between Chinese words and signs. */
export const wordsIn = (says: string): string[] => says.split(/[^\w.-]+/).filter(Boolean)

const GONE: Record<string, string> = {
  1: '已存在',
  2: '该表身号不存在不可出库！',
  3: '该表身号不存在不可出库！',
}

/** Why the warehouse lets no booking have this meter; '' when it does. */
function bookingRefusal(side: Side, { id, waterMeterStatus, state }: Meter): string {
  if (side === 'in' && isSet(id)) return '该表已入库，请勿重复添加！'
  return Number(waterMeterStatus) === 2 ? (GONE[text(state)] ?? '该水表不可出库！') : ''
}

/** Answers for each number of a code, of which the warehouse knows these meters. */
export function judgeMeters(
  numbers: readonly string[],
  known: readonly Meter[],
  booking: BookingSoFar,
) {
  const { side, meters } = booking
  const misfit = (meter: Meter) => booking.misfit?.(meter, meters) ?? ''
  const found = new Map(known.map((meter) => [meter.meterNo, meter]))
  const listed = new Set(meters.map(({ meterNo }) => meterNo))

  const judged = [...found.values()].map((meter) => {
    const { meterNo } = meter
    if (listed.has(meterNo)) return { meter, outcome: 'double', says: '表身号请勿重复' } as const
    const refusal = bookingRefusal(side, meter)
    if (refusal) return { meter, outcome: 'refused', says: refusal } as const
    return { meter, outcome: 'taken', says: '新增成功' } as const
  })
  const fresh = judged.filter(({ outcome }) => outcome === 'taken').map(({ meter }) => meter)
  // A box goes out whole or not at all.
  const isMixed = fresh.some(misfit)
  const answers = judged.map(({ meter, ...answer }): Judgement => {
    const { meterNo } = meter
    if (!isMixed || answer.outcome !== 'taken') return { meterNo, ...answer }
    return { meterNo, outcome: 'refused', says: misfit(meter) || '同一个码中有不符的水表，未添加' }
  })
  const unknown = numbers
    .filter((meterNo) => !found.has(meterNo))
    .map((meterNo): Judgement => ({ meterNo, outcome: 'unknown', says: '仓库中没有该表身号' }))
  return { taken: isMixed ? [] : fresh, answers: [...answers, ...unknown] }
}
