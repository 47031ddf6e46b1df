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

/** All that a view shows. It changes through the session's methods only. */
export interface ReadingState extends Entry {
  /** The customer's row as stored, its coded columns spelled out. */
  item: TaskRow | undefined
  /** The names and codes to choose from. */
  codes: CodeBook
  verdict: Verdict
  /** It was typed on an earlier visit and never saved. */
  cameBack: boolean
  /** The reading is saved, but its fields are open until the reader saves again or leaves. */
  staysOpen: boolean
  /** The customer that the page was opened for isn't on the phone any more. */
  missing: boolean
  /** Something runs that no second tap may disturb. */
  busy: boolean
}

export const emptyState = (): ReadingState => ({
  ...emptyEntry(),
  item: undefined,
  codes: noCodes,
  verdict: 'unknown',
  cameBack: false,
  staysOpen: false,
  missing: false,
  busy: false,
})
