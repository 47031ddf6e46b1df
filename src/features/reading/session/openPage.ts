import type { Gate } from '../parts/gates'
import type { MemoStart, ReadingProfile } from '../profile'
import type { ReadingTable, TaskRow } from '../row'
import type { ReadingServices } from '../phone/services'
import type { Approved } from '../rules/checks'
import type { ColumnValues } from '../rules/savedColumns'
import type { ReadingState } from './readingState'

/** An open reading page, as the parts of its session see it. */
export interface OpenPage {
  readonly profile: ReadingProfile
  readonly services: ReadingServices
  readonly table: ReadingTable
  readonly state: ReadingState
  /** How many milliseconds old a position may be to be that of the customer on screen. */
  readonly fixAge: number
  /** On screen is still the customer that the page was opened for. */
  readonly isOpened: boolean
  /** Nobody else was on screen yet, and nothing was saved. */
  readonly isFirst: boolean
  /** A save has just led on to the customer on screen, and nothing was entered since. */
  readonly hasJustLedOn: boolean

  /** Runs the work unless other work runs that no second tap may disturb. */
  alone(work: () => Promise<void>): Promise<void>
  /** Every gate must open, one after the other. */
  pass(gates?: readonly Gate[], approved?: Approved['how']): Promise<boolean>
  /** The save key. */
  saveCopyMeter(): Promise<void>
  /** Brings up a customer who is reached from another one. */
  bringUp(row: TaskRow, memo: MemoStart): Promise<void>
  /** Shows the customer as stored. What was typed is settled, so the arrows walk on from here. */
  startAgain(): Promise<void>
  /** Reads the customer on screen again and keeps what is typed. */
  refrehDate(): Promise<void>
  /** Writes columns of a customer who is, or was, on screen. */
  store(row: TaskRow, columns: ColumnValues): Promise<void>
}
