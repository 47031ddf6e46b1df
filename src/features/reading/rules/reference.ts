import { flag, number, text } from '@/common/stored'
import type { TaskRow } from '../row'

/** The usage that a customer's new usage is held against. */
export interface Reference {
  /** What the reader knows it as. */
  label: string
  /** Nothing when the row has none. `opened`: the page was opened for this customer, not led to him by an arrow. */
  of(row: TaskRow, opened: boolean): number | undefined
}

const leadingWhole = (value: string) => {
  const digits = /^\s*(\d+)/.exec(value)
  return digits ? Number(digits[1]) : undefined
}

const lastUsages = ({ lastWaterNum }: TaskRow) => text(lastWaterNum).split(',')

/** `lastWaterNum` holds one usage, or several joined by commas: the first counts. */
export const lastUsage: Reference = {
  label: '上期水量',
  of: (row) => leadingWhole(lastUsages(row)[0]),
}

/** The third of several usages. When it was left empty, 1. */
export const thirdLastUsage: Reference = {
  label: '上期水量',
  of(row) {
    const third = lastUsages(row)[2]
    return third === '' ? 1 : leadingWhole(third ?? '')
  },
}

/** An unread customer that the page was opened for is held against the third usage, the others against the first. */
export const lastUsageAsOpened: Reference = {
  label: '上期水量',
  of(row, opened) {
    const [first, ...more] = lastUsages(row)
    const third = opened && more.length > 0 && !flag(row.finished)
    return leadingWhole(third ? (more[1] ?? '') : first)
  },
}

export const averageUsage: Reference = {
  label: '平均水量',
  of: (row) => leadingWhole(text(row.avgwaterNum)),
}

/** With its decimals; who has used nothing yet has an average of 0. */
export const exactAverage: Reference = {
  ...averageUsage,
  of({ avgwaterNum }) {
    const average = Number(avgwaterNum ?? 0)
    return Number.isNaN(average) ? undefined : average
  },
}

/** What the reader sees of a usage while he types. Many utilities' checks compare nothing: this always does. */
export type Verdict = 'unknown' | 'normal' | 'doubtful'

export function verdictOn(usage: number | undefined, row: TaskRow, isDoubted = false): Verdict {
  if (usage === undefined) return 'unknown'
  const usual = [row.avgwaterNum, lastUsages(row)[0]].map(number).find((known) => known > 0)
  if (isDoubted || usage < 0 || (usual && usage > 3 * usual)) return 'doubtful'
  return usual ? 'normal' : 'unknown'
}
