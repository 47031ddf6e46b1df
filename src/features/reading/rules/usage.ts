import { number, text } from '@/common/stored'
import type { TaskRow } from '../row'
import { zeroedOrChanged, type RowTest } from './rowTests'

/** How much water a meter let through. */
interface Reckoning {
  usage(reading: number, row: TaskRow, supplement: number): number
  /** The way back, for editions in which a reader may type the usage. */
  reading?(usage: number, row: TaskRow, supplement: number): number
  /** What it is reckoned from, where that is more than the previous reading. */
  figures?(reading: number, row: TaskRow, supplement: number): string
}

/** For a kind of meter. */
export interface UsageRule extends Reckoning {
  fits: RowTest
}

/** For all other meters. */
export interface LastUsageRule extends Reckoning {
  fits?: undefined
}

/** The first that fits a customer's row counts, so nothing may follow the one that fits all. */
export type UsageRules = readonly [...UsageRule[], LastUsageRule]

const withSum = (
  added: (row: TaskRow) => number,
  { fits, figures }: Required<Pick<UsageRule, 'fits' | 'figures'>>,
): UsageRule => ({
  fits,
  figures,
  usage: (reading, row) => reading - number(row.preTo) + added(row),
  reading: (usage, row) => usage + number(row.preTo) - added(row),
})

/** The old meter up to its last reading, then the new one from its first. */
export const acrossTwoMeters = (fits: RowTest = zeroedOrChanged) =>
  withSum(({ oldTo, newTO }) => number(oldTo) - number(newTO), {
    fits,
    figures: (reading, { preTo, oldTo, newTO }) =>
      `新表 ${reading}−${number(newTO)} + 旧表 ${number(oldTo)}−${number(preTo)}`,
  })

/** The server tells what a changed meter adds. */
export const withChangedMeter = withSum(({ changewater }) => number(changewater), {
  fits: zeroedOrChanged,
  figures: (reading, { preTo, changewater }) =>
    `${reading}−${number(preTo)} + 换表水量 ${number(changewater)}`,
})

/** A meter that began anew: some screens reckon with both readings, others with what they add up to. */
export const begunAnew = ({ oldTo, newTO = '0', changewater }: Partial<TaskRow>) => ({
  oldTo: text(oldTo),
  newTO: text(newTO),
  changewater: text(changewater ?? tidy(number(oldTo) - number(newTO))),
})

/** A meter that was built in the wrong way round. */
export const backwards = (fits: RowTest): UsageRule => ({
  fits,
  usage: (reading, row) => number(row.preTo) - reading,
  reading: (usage, row) => Math.trunc(number(row.preTo)) - Math.trunc(usage),
})

export const forwards: LastUsageRule = {
  usage: (reading, row) => reading - number(row.preTo),
}

/** Counts water that passed beside the meter. */
export const forwardsWithSupplement: LastUsageRule = {
  usage: (reading, row, supplement) => reading - number(row.preTo) + supplement,
  reading: (usage, row, supplement) =>
    Math.trunc(usage) + Math.trunc(number(row.preTo)) - supplement,
  figures: (reading, { preTo }, supplement) =>
    supplement ? `${reading}−${number(preTo)} + 补充水量 ${supplement}` : '',
}

/** Readings have few decimals; subtracting them must not add any. */
const tidy = (value: number) => Number(value.toFixed(3))

const ruleFor = (rules: UsageRules, row: TaskRow) => rules.find(({ fits }) => !fits || fits(row))!

export function usageOf(
  rules: UsageRules,
  reading: number | undefined,
  row: TaskRow,
  supplement = 0,
): number | undefined {
  if (reading === undefined) return undefined
  return tidy(ruleFor(rules, row).usage(reading, row, supplement))
}

export function readingOf(
  rules: UsageRules,
  usage: number | undefined,
  row: TaskRow,
  supplement = 0,
): number | undefined {
  if (usage === undefined) return undefined
  const reading = ruleFor(rules, row).reading?.(usage, row, supplement)
  return reading === undefined ? undefined : tidy(reading)
}

/** What a usage comes from, '' where that is the previous reading alone. */
export const figuresOf = (
  rules: UsageRules,
  reading: number | undefined,
  row: TaskRow,
  supplement = 0,
): string =>
  (reading !== undefined && ruleFor(rules, row).figures?.(reading, row, supplement)) || ''
