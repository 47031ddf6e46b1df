import type { Gate } from '../parts/gates'
import type { MemoStart } from '../profile'
import type { TaskRow } from '../row'
import type { Approved } from '../rules/checks'
import type { Kit } from './kit'
import type { OpenTask } from './openTask'

/** An open reading page, as the parts of its session see it. */
export interface OpenPage extends Kit {
  /** The one on screen. */
  readonly task: OpenTask | undefined

  /** Runs the work unless other work runs that no second tap may disturb; only for the customer to be read it waits. */
  alone(work: () => Promise<void>): Promise<void>
  /** The customer on screen is still being read: what is tapped meanwhile waits. */
  readonly opening?: Promise<void>
  /** Every gate must open, one after the other. */
  pass(gates?: readonly Gate[], approved?: Approved['how']): Promise<boolean>
  /** Brings up a customer who is reached from another one. */
  bringUp(row: TaskRow, memo: MemoStart): Promise<void>
  /** Shows the customer as stored. What was typed is settled, so the arrows walk on from here. */
  startAgain(): Promise<void>
  /** Reads the customer on screen again and keeps what is typed. */
  refrehDate(): Promise<void>
}
