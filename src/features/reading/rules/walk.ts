import { flag, number, text } from '@/common/stored'
import type { TaskRow } from '../row'

/** A customer as a place in the book: what it takes to find the next one. */
export type Stop = Pick<
  TaskRow,
  | 'rowid'
  | 'clientId'
  | 'copyId'
  | 'extendId'
  | 'meterNo'
  | 'copyNo'
  | 'finished'
  | 'isupload'
  | 'preCopyDate'
>

const filters = {
  all: () => true,
  unread: ({ finished }: Stop) => number(finished) === 0,
  read: ({ finished }: Stop) => flag(finished),
  readUnsent: ({ finished, isupload }: Stop) => flag(finished) && !flag(isupload),
  readSent: ({ finished, isupload }: Stop) => flag(finished) && flag(isupload),
}
export type StopFilter = keyof typeof filters

export const passes = (filter: StopFilter, stop: Stop) => filters[filter](stop)

/**
 * - stored: back by number; forward the first row with a higher number in the order of the download
 * - number, numberDown: by the order in the book
 * - date: by the previous reading's date, customers of one day by number
 */
export type WalkOrder = 'stored' | 'number' | 'numberDown' | 'date'
export type Direction = 'back' | 'forward'

type Compare = (a: Stop, b: Stop) => number

const byNumber: Compare = (a, b) => number(a.copyNo) - number(b.copyNo)
const byText = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)
const byDate: Compare = (a, b) =>
  byText(text(a.preCopyDate), text(b.preCopyDate)) || byNumber(a, b) || a.rowid - b.rowid

const ahead: Record<WalkOrder, Compare> = {
  stored: byNumber,
  number: byNumber,
  numberDown: (a, b) => byNumber(b, a),
  date: byDate,
}

/** The next customer of the book, which `stops` holds in the order of the download. */
export function nextStop(
  stops: readonly Stop[],
  from: Stop,
  direction: Direction,
  filter: StopFilter,
  order: WalkOrder,
): Stop | undefined {
  const compare: Compare = direction === 'forward' ? ahead[order] : (a, b) => ahead[order](b, a)
  let nearest: Stop | undefined
  for (const stop of stops) {
    if (compare(stop, from) <= 0 || !passes(filter, stop)) continue
    if (order === 'stored' && direction === 'forward') return stop
    if (!nearest || compare(stop, nearest) < 0) nearest = stop
  }
  return nearest
}
