import type { Verdict } from '../rules/reference'
import { noCodes, type CodeBook, type TaskRow } from '../row'

/** What a reader has entered for one customer. */
export interface Entry {
  /** The reading as typed. */
  thisTO: string
  usedWater: number | undefined
  memoInfo: string
  waterSupplement: string
  extrateFee: string
  /** Code of the chosen reading method. */
  checkManner: string
  thisWaterFee: string
  /** A photo of the dial was taken during this visit. */
  isphotoflag: boolean
}

export const emptyEntry = (): Entry => ({
  thisTO: '',
  usedWater: undefined,
  memoInfo: '',
  waterSupplement: '',
  extrateFee: '',
  checkManner: '',
  thisWaterFee: '',
  isphotoflag: false,
})

/** What a view shows of one task. */
export interface TaskState extends Entry {
  /** The customer's row as stored, its coded columns spelled out. */
  item: TaskRow
  /** The page was opened for it, as opposed to those reached from there. */
  isOpened: boolean
  isOnScreen: boolean
  verdict: Verdict
  /** It was typed on an earlier visit and never saved. */
  cameBack: boolean
  /** The figure in the field was there before, is saved or was read off a photo: the next one takes its place. */
  isGiven: boolean
  /** The reading is saved, but its fields are open until the reader saves again or leaves. */
  staysOpen: boolean
}

const untouched = () => ({
  ...emptyEntry(),
  isOpened: false,
  isOnScreen: false,
  verdict: 'unknown' as const,
  cameBack: false,
  isGiven: false,
  staysOpen: false,
})

export const emptyTask = (item: TaskRow, isOpened: boolean): TaskState => ({
  ...untouched(),
  item,
  isOpened,
})

/** All that a view shows: the page's own, and the task on screen. It changes through the session's methods only. */
export interface ReadingState extends Omit<TaskState, 'item'> {
  item: TaskRow | undefined
  /** The names and codes to choose from. */
  codes: CodeBook
  /** The customer that the page was opened for isn't on the phone any more. */
  missing: boolean
  /** Something runs that no second tap may disturb. */
  busy: boolean
}

export const emptyState = (): ReadingState => ({
  ...untouched(),
  item: undefined,
  codes: noCodes,
  missing: false,
  busy: false,
})
