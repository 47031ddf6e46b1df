import { roundedYuan } from '@/common/money'
import { isSet, number } from '@/common/stored'
import type { ReadingColumn, TaskRow } from '../row'
import type { Facts } from './checks'
import { typedNumber } from './typedText'

/** What a reader leaves behind at a customer's meter. */
export interface Reading extends Facts {
  reading: number
  /** The estimate that the fee calculation gave, '' when it gave none. */
  fee: string
  /** The mark of a question that was confirmed. */
  mark: number
  /** Local time of the save. */
  at: string
}

/**
 * Columns that a save can write beside `finished`, with their values. Readings go in as text: a number would
 * land as "40.0" in a text column.
 */
const values = {
  thisTO: ({ reading }) => String(reading),
  memoInfo: ({ memo }) => memo,
  thisCopyDate: ({ at }) => at,
  byyl: ({ usage }) => usage ?? '',
  waterSupplement: ({ supplement }) => supplement,
  extrateFee: ({ extraFee }) => String(extraFee),
  ycbz: ({ mark }) => mark,
  checkManner: ({ checkManner }) => checkManner,
  // An amount that couldn't be worked out reads "NaN".
  thiswaterfee: ({ fee }) => (typedNumber(fee) === undefined ? '' : fee),
  sfje: ({ row, usage }) => priceTimesUsage(row, usage),
} satisfies Partial<Record<ReadingColumn, (reading: Reading) => string | number>>

export type SavedColumn = keyof typeof values

/** Written by every screen. A fee that one of them left out would stay that of an earlier reading. */
const alwaysSaved = ['thisTO', 'memoInfo', 'thisCopyDate', 'thiswaterfee'] satisfies SavedColumn[]

/** The estimated fee; '' while the price or the usage is unknown. */
export function priceTimesUsage({ waterPrice }: TaskRow, usage: number | undefined): string {
  return isSet(waterPrice) && usage !== undefined ? roundedYuan(number(waterPrice) * usage) : ''
}

export type ColumnValues = Partial<Record<ReadingColumn, string | number>>

export interface SavedColumns {
  /** Beside the reading, the memo, the time and the estimated fee. */
  columns: readonly SavedColumn[]
  /** What only one utility keeps, or keeps in its own way. */
  own?(reading: Reading): ColumnValues
}

export function columnsToWrite({ columns, own }: SavedColumns, reading: Reading): ColumnValues {
  const all = [...alwaysSaved, ...columns]
  return {
    ...Object.fromEntries(all.map((column) => [column, values[column](reading)])),
    ...own?.(reading),
  }
}

/** What a reading leaves behind when it is taken back. */
export interface Emptied {
  /** Emptied, beside what was added to the reading, the estimated fee and `finished`, which becomes 0. */
  clears: readonly ReadingColumn[]
  /** The usage becomes 0. */
  clearsUsage?: boolean
}

/** What most screens leave behind. */
export const usualTraces = [
  'thisTO',
  'memoInfo',
  'thisCopyDate',
  'PhotoFile',
  'gpspoint',
] as const satisfies readonly ReadingColumn[]

export const emptied = ({ clears, clearsUsage }: Emptied): ColumnValues => ({
  ...Object.fromEntries(clears.map((column) => [column, ''])),
  // Not every screen has a field for them.
  waterSupplement: 0,
  extrateFee: '',
  thiswaterfee: '',
  finished: 0,
  ...(clearsUsage && { byyl: 0 }),
})

/** What a reading brings along beside its columns. */
export interface SavedEvidence {
  /** Photos that the reading names: all of its own, those of the dial, or all of the customer's dials. */
  photos: 'all' | 'dial' | 'every dial'
  /** The photos of the meter's place are named too. */
  placePhotos?: boolean
  /** A meter without a known place gets the reading's position as its place. */
  placePoint?: boolean
}
