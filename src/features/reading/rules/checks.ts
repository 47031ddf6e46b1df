import type { PhoneSetting } from '@/config/phoneSettings'
import type { TaskRow } from '../row'

export interface PhotoOnRecord {
  iname: string
  /** zc shows the dial, bwtp the meter's place. */
  type: string
}

/** All that a check may look at. */
export interface Facts {
  /** The customer's row, its coded columns spelled out. */
  row: TaskRow
  /** Nothing as long as no number is typed. */
  reading: number | undefined
  usage: number | undefined
  supplement: number
  extraFee: number
  memo: string
  checkManner: string
  /** The usage to compare with, where the edition and the row have one. */
  reference: number | undefined
  /** The meter was set to zero or replaced: a reading below the previous one can be right. */
  mayReadLower: boolean
  /** A photo of the meter was taken during this visit. */
  photoTaken: boolean
  /** The task's photos on record, whenever they were taken. */
  photos: readonly PhotoOnRecord[]
  /** The fee that stands on the screen. */
  shownFee: string
  /** Whether the reader has switched it on. */
  setting(key: PhoneSetting): boolean
}

export type Words = string | ((facts: Facts) => string)

/** The one thing that happens when a reader saves. */
export type CheckOutcome<Text = string> =
  /** No later check fits. */
  | { do: 'save' }
  /** Nothing is saved, and the text says why. */
  | { do: 'refuse'; text: Text }
  /** The question's confirm opens the camera; afterwards the reader saves again. */
  | { do: 'photo'; text: Text; sound?: 'above' | 'below'; mark?: number }
  /** The question's confirm saves. */
  | ({ do: 'ask'; text: Text } & CheckQuestion)

export interface CheckQuestion {
  sound?: 'above' | 'below'
  vibrates?: boolean
  /** There is nothing to refuse: the reader is only told. */
  notice?: boolean
  /** Stored as the row's `ycbz` when the reading is saved after all; that of a photo demand always stays. */
  mark?: number
  /** The mark stays although the reader goes back and corrects the reading. */
  markStays?: boolean
  /** A confirmed question still leaves the later checks to pass. */
  thenOtherChecks?: boolean
}

/** A reading that may be written. */
export interface Approved {
  mark: number
  /** No check had anything against it, the reader confirmed a question, or a check let it pass at once. */
  how: 'unasked' | 'confirmed' | 'atOnce'
}

/** What is known of a reading without another one. */
export type OwnFacts = Omit<Facts, 'reference'>

export interface ReadingCheck<Known = OwnFacts> {
  when: (facts: Known) => boolean
  then: CheckOutcome<Words>
  /** It is the usage that looks wrong: the reader sees that before he saves. */
  doubtsUsage?: boolean
}

/** One that holds the usage against another: only for utilities that have a reference. */
export type Comparison = ReadingCheck<Facts>

export type CheckResult = CheckOutcome & {
  doubtsUsage?: boolean
  /** A check let the reading pass, as opposed to none that applied. */
  atOnce?: boolean
  /** What a confirmed question leaves to check. */
  rest: readonly Comparison[]
}

/** Water doesn't run back. On no screen such a usage is saved without a question: the old meter's end may be missing. */
export const belowZero = {
  do: 'ask',
  text: '本期水量小于0！是否继续抄表？',
  doubtsUsage: true,
  rest: [],
} as const satisfies CheckResult

/** The first check that applies decides; when none does, the reading is saved. */
export function runChecks(checks: readonly Comparison[], facts: Facts): CheckResult {
  const hit = checks.findIndex(({ when }) => when(facts))
  if (hit < 0) return { do: 'save', rest: [] }
  const { then, doubtsUsage } = checks[hit]
  if (then.do === 'save') return { do: 'save', atOnce: true, rest: [] }
  const text = typeof then.text === 'string' ? then.text : then.text(facts)
  const goesOn = then.do === 'ask' && then.thenOtherChecks
  return { ...then, text, doubtsUsage, rest: goesOn ? checks.slice(hit + 1) : [] }
}

/** Whether a reading could only be saved with its photo. */
export function demandsPhoto(checks: readonly Comparison[], facts: Omit<Facts, 'photos'>): boolean {
  const without = { ...facts, photoTaken: false, photos: [] }
  const withOne = { ...facts, photoTaken: true, photos: [{ iname: '', type: 'zc' }] }
  return checks.some(
    ({ then, when }) => ['photo', 'refuse'].includes(then.do) && when(without) && !when(withOne),
  )
}

/** Whoever passes it meets no other check. */
const isLast = ({ then }: Comparison) =>
  then.do === 'save' || (then.do === 'ask' && !then.thenOtherChecks)

/** Whether a save would stop at the usage. */
export function usageInDoubt(checks: readonly Comparison[], facts: Facts): boolean {
  const first = checks.find((check) => (check.doubtsUsage || isLast(check)) && check.when(facts))
  return first?.doubtsUsage ?? false
}
