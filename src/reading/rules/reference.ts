import { flag, text } from '@/common/stored'
import type { TaskRow } from '../row'

/**
 * The usage that a customer's new usage is held against, nothing when the row has none. `opened` marks the
 * customer that the page was opened for, as opposed to one reached from there.
 */
export type Reference = (row: TaskRow, opened: boolean) => number | undefined

const leadingWhole = (value: string) => {
  const digits = /^\s*(\d+)/.exec(value)
  return digits ? Number(digits[1]) : undefined
}

/** `lastWaterNum` holds one usage, or several joined by commas: the first counts. */
export const lastUsage: Reference = (row) => leadingWhole(text(row.lastWaterNum))

/** The third of several usages. When it was left empty, 1. */
export const thirdLastUsage: Reference = (row) => {
  const third = text(row.lastWaterNum).split(',')[2]
  return third === '' ? 1 : leadingWhole(third ?? '')
}

/** An unread customer that the page was opened for is held against the third usage, the others against the first. */
export const lastUsageAsOpened: Reference = (row, opened) => {
  const several = text(row.lastWaterNum).includes(',')
  const third = opened && several && !flag(row.finished)
  return third ? leadingWhole(text(row.lastWaterNum).split(',')[2] ?? '') : lastUsage(row, opened)
}

export const averageUsage: Reference = (row) => leadingWhole(text(row.avgwaterNum))
