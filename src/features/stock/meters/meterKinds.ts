import type { Meter } from '@/api/warehouse'
import { text } from '@/common/stored'

/** So many meters of one kind; where a booking needs a certain number of them, also how many. */
export interface KindCount {
  kind: string
  count: number
  needed?: number
}

/** By this the warehouse's work orders name a kind of meter. */
export const kindOf = ({ meterType, caliberText }: Pick<Meter, 'meterType' | 'caliberText'>) =>
  `${text(meterType)}-${text(caliberText)}`

/** What the user calls it: "远传水表-DN20". */
export const meterKindName = (meter: Pick<Meter, 'meterTypeText' | 'caliberText'>) =>
  [meter.meterTypeText, meter.caliberText].map(text).filter(Boolean).join('-')

export function countKinds(meters: readonly Meter[]): KindCount[] {
  const counts = new Map<string, number>()
  for (const meter of meters)
    counts.set(meterKindName(meter), (counts.get(meterKindName(meter)) ?? 0) + 1)
  return [...counts].map(([kind, count]) => ({ kind, count }))
}
