import type { Condition } from '@/common/sqllite_utils/condition'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import type { Change } from '@/common/sqllite_utils/sqlutil'
import type { Reach, TaskTable } from '@/common/tasks'
import type { MisReply } from '@/http/mis'

/** A task as the server sends it: members bear the names of the columns that they fill. */
export type TaskRecord = Record<string, unknown>

/** In SQL: which tasks give way to newly arrived ones. */
export type Clearing = (records: readonly TaskRecord[]) => Condition

/** What else changes before they go, in the same commit. */
export type ChangesBefore = (records: readonly TaskRecord[]) => Change[] | Promise<Change[]>

type ColumnOf<Table extends TableName> = keyof TableRow<Table> & string

/** Members that the server spells otherwise than their columns. */
type Otherwise = 'checkContent' | 'checkId' | 'checkType' | 'newTo' | 'thisTo'

type In<Name, Columns extends string> = Name extends string
  ? Lowercase<Name> extends Lowercase<Columns>
    ? Name
    : never
  : never

/** The column that a member fills. SQLite takes either case. */
export type FilledColumn<Table extends TableName> =
  ColumnOf<Table> | Lowercase<ColumnOf<Table>> | In<Otherwise, ColumnOf<Table>>

/** Hears how much of a download has arrived. */
export type Arrived = (share: number) => void

/** One kind of task on its way to the phone. */
export interface TaskDownload<Table extends TaskTable> extends AnyDownload {
  table: Table
  columns: readonly FilledColumn<Table>[]
}

/** The same whatever its table. */
export interface AnyDownload {
  table: TaskTable
  columns: readonly string[]
  request(arrived?: Arrived): Promise<MisReply>
  /** The tasks in a reply's `data`, which is their list unless told otherwise. */
  read?(data: unknown): TaskRecord[]
  /** Work that only the phone has stays all the same, and so does what colleagues have where each works for himself. */
  clear: readonly Clearing[]
  before?: readonly ChangesBefore[]
  /** What follows in the same commit. */
  afterwards?(): Change[]
  /** The very first download of a phone begins with these tables empty. */
  resets?: readonly TaskTable[]

  /** Shown instead of a download while results wait to be sent. Without it nothing ever waits. */
  unsent?: string
  /** In SQL: beside such results of the user's own nothing that arrives is stored, whatever the server says of them. */
  notBeside?(records: readonly TaskRecord[]): Condition
  /** Whose unsent results hold the download up, where that isn't the table's rule. */
  reach?(): Reach
  /** In SQL: the task was begun. It stays on the phone until it is done and sent, but forbids nothing. */
  begun?: string
  /** The office may withdraw what was begun; said of those whose work thereby went. Without it such work stays. */
  withdrawn?(names: string): string

  stored: string
  empty: string
  /** How it ended is a short word, or a message that waits to be read. */
  shownAs: 'toast' | 'alert'
  /** Stands before the server's refusal, which is then a message, too. */
  refusal?: string
}

export const listed = (data: unknown) => (Array.isArray(data) ? (data as TaskRecord[]) : [])
