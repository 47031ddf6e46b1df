import { number } from '@/common/stored'
import type { TaskRow } from '../row'
import { zeroedOrChanged, type RowTest } from './rowTests'

/** How much water a kind of meter let through. The first kind that fits a customer's row counts. */
export interface UsageRule {
  fits: RowTest
  usage(reading: number, row: TaskRow, supplement: number): number
  /** The way back, for editions in which a reader may type the usage. */
  reading?(usage: number, row: TaskRow, supplement: number): number
}

/** By how much the new meter stands lower than the old one would, from either source: a row may have but one. */
const byReadings = ({ oldTo, newTO }: TaskRow) => number(oldTo) - number(newTO)
const byServer = ({ changewater }: TaskRow) => number(changewater)

const lowerBy = (less: (row: TaskRow) => number, fits: RowTest): UsageRule => ({
  fits,
  usage: (reading, row) => reading - number(row.preTo) + less(row),
  reading: (usage, row) => usage + number(row.preTo) - less(row),
})

/** The old meter up to its last reading, then the new one from its first. */
export const acrossTwoMeters = (fits: RowTest = zeroedOrChanged) =>
  lowerBy((row) => byReadings(row) || byServer(row), fits)

/** The server has worked it out. */
export const withChangedMeter = lowerBy((row) => byServer(row) || byReadings(row), zeroedOrChanged)

/** A meter that was built in the wrong way round. */
export const backwards = (fits: RowTest): UsageRule => ({
  fits,
  usage: (reading, row) => number(row.preTo) - reading,
  reading: (usage, row) => Math.trunc(number(row.preTo)) - Math.trunc(usage),
})

export const forwards: UsageRule = {
  fits: () => true,
  usage: (reading, row) => reading - number(row.preTo),
}

/** Counts water that passed beside the meter. */
export const forwardsWithSupplement: UsageRule = {
  fits: () => true,
  usage: (reading, row, supplement) => reading - number(row.preTo) + supplement,
  reading: (usage, row, supplement) =>
    Math.trunc(usage) + Math.trunc(number(row.preTo)) - supplement,
}

/** Readings have few decimals; subtracting them must not add any. */
const tidy = (value: number) => Number(value.toFixed(3))

const ruleFor = (rules: readonly UsageRule[], row: TaskRow) => rules.find(({ fits }) => fits(row))

export function usageOf(
  rules: readonly UsageRule[],
  reading: number | undefined,
  row: TaskRow,
  supplement = 0,
): number | undefined {
  if (reading === undefined) return undefined
  const usage = ruleFor(rules, row)?.usage(reading, row, supplement)
  return usage === undefined ? undefined : tidy(usage)
}

export function readingOf(
  rules: readonly UsageRule[],
  usage: number | undefined,
  row: TaskRow,
  supplement = 0,
): number | undefined {
  if (usage === undefined) return undefined
  const reading = ruleFor(rules, row)?.reading?.(usage, row, supplement)
  return reading === undefined ? undefined : tidy(reading)
}
