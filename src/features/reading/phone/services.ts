import type * as copy from '@/api/copy'
import type * as customers from '@/api/customers'
import type { PhoneSetting } from '@/config/phoneSettings'
import type { ReadingForm } from './readingForm'
import type { CodeBook, ReadingTable, TaskRow } from '../row'
import type { CheckResult, Facts } from '../rules/checks'
import type { UploadForm } from '../upload/sentRecord'
import type { ReadingOutbox } from '../upload/readingOutbox'

/** What a session needs of the rest of the app. Tests hand in their own. */
export interface ReadingServices {
  screen: ReadingScreen
  position: PositionService
  photos: PhotoService
  customer: CustomerService
  outbox(form: UploadForm): ReadingOutbox
  /** The local estimate of a fee; nothing when the customer can't be priced. */
  fee?(table: ReadingTable, row: TaskRow, usage: number): Promise<string | undefined>
  /** Fetches the prices that the estimate works with. False when they couldn't be had; the reader has been told. */
  renewPrices(): Promise<boolean>
  /** The fee notice of a saved reading. Settles when the reader has put it away. */
  notice?(row: TaskRow): Promise<void>
  codes(): Promise<CodeBook>
  /** Whether the reader has switched it on. */
  setting(key: PhoneSetting): boolean
  /** Whether the arrows stop at every customer, on screens where the reader can choose that. */
  walksAll(): boolean
  online(): boolean
  /** False while a server would ask for a login first: readings wait for the upload then. */
  sendsByItself(): boolean
  /** The phone's clock doesn't agree with the servers'. */
  clockIsOff(): boolean
  /** Local time as it is stored: "2026-03-01 08:05:00". */
  now(): string
}

export type AskedCheck = Extract<CheckResult, { do: 'ask' | 'photo' }>

export interface Toast {
  text: string
  success?: boolean
}

/** Everything the reader sees beside the fields. */
export interface ReadingScreen {
  /** The page's path, by which it is opened again. */
  path: string
  toast(toast: Toast): void
  /** A message that waits to be read. False when the reader turned away from it instead of confirming. */
  tell(text: string, options?: { title?: string; confirmText?: string }): Promise<boolean>
  /** The question of a check, with the facts that explain it. */
  ask(question: AskedCheck, facts: Facts): Promise<boolean>
  confirm(text: string, confirmText?: string): Promise<boolean>
  /** Asks for an account number until `find` has somebody under it. Who gives none leaves the page. */
  byAccount<T>(find: (account: string) => Promise<T | undefined>): Promise<T | undefined>
  /** A form over the record. */
  fill(form: ReadingForm): void
  /** A map on which the reader picks a BD-09 point; nothing when he turns away from it. */
  pickPoint(start: string): Promise<string | undefined>
  /** Holds the reader until it is closed, unless it stands `aside`. */
  loading(text: string, look?: { aside?: boolean }): { close(): void }
  open(address: string, query: Record<string, unknown>): Promise<void>
  /** Settles once the page is on screen, where it may be covered now; never when it was left. */
  here(): Promise<void>
  leave(): void
  /** Keeps over a restart that the reader goes to the periodic check of this task. */
  goesToCheck(task: string): void
  /** He went there from this page. */
  wasAtCheck(task: string): boolean
}

export interface PositionService {
  /** Whether the app may ask for the position; asks the reader where nothing was decided yet. */
  allowed(): Promise<boolean>
  openSettings(): Promise<unknown>
  /** True when the position service is off. The reader has been told then. */
  switchedOff(): Promise<boolean>
  /** False without a network that can help to find a position in time. */
  findable(): boolean
  /** Where the phone is, or ''; a point of `maximumAge` milliseconds is fresh enough. */
  freshPoint(timeout: number, maximumAge?: number): Promise<string>
  /** The last good point, ''. */
  lastPoint(): string
}

export interface PhotoRules {
  source: 'camera' | 'both'
  /** The picture is shown first, for keeping or discarding. */
  asks?: boolean
  watermark?: boolean
  saved?: Toast
  /** Its name joins the row's photos at once, not only with the next save. */
  joinsRow: boolean
  /** The upload names the customer beside the photo. */
  namesCustomer?: boolean
  /** How sure, in percent, the service must be of what it reads on a photo. */
  leastSure?: number
  /** A tap opens the photo on its own page, where it can be sent, instead of only showing it. */
  opensPage?: boolean
  /** With this setting the reading is taken off the photo. */
  readBy?: PhoneSetting
  /** A customer who was read can still be photographed, maybe only as long as the server hasn't got the reading. */
  afterReading?: boolean | 'untilSent'
  /** Said when the server doesn't take it at once. */
  notTaken?: string
  /** It leaves with the day's upload, not at once. */
  sentLater?: boolean
  /**
   * Photos of earlier visits count too: the task's own of the dial, or all that the reading will name, as long as the
   * customer stands there for whom the page was opened.
   */
  earlierCount?: 'dial' | 'named'
  /** No photo between the save and the upload. */
  notWhileWaiting?: string
}

export interface TakenPhoto {
  /** Settles when it is on record, with false when it can't be kept. A large one takes a moment. */
  kept: Promise<boolean>
}

export interface PhotoService {
  /**
   * Takes a photo of this customer's dial; nothing when the reader thought better of it. A position of `maximumAge`
   * milliseconds is that of the photo, too.
   */
  take(
    table: ReadingTable,
    row: TaskRow,
    rules: PhotoRules,
    maximumAge: number,
  ): Promise<TakenPhoto | undefined>
  /** Takes a photo of the dial and has it read. Nothing when that didn't work; the reader has been told why. */
  recognise(table: ReadingTable, row: TaskRow, rules: PhotoRules): Promise<number | undefined>
  /** The same for the latest photo of the task. */
  readLast(table: ReadingTable, row: TaskRow): Promise<number | undefined>
}

/** The customer's record on the business server. */
export type CustomerService = Pick<typeof customers, 'updClientInfo' | 'getClientInfos'> &
  Pick<typeof copy, 'manualZero' | 'cancelManualZero'>
