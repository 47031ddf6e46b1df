import type { Condition } from '@/common/sqllite_utils/condition'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import type { Change } from '@/common/sqllite_utils/sqlutil'
import type { Reach } from '@/common/tasks'
import type { PacketAnswer } from './answer'

export type Column<T extends TableName> = keyof TableRow<T> & string

/** A row as its packet sees it: what the kind has asked for, in that order, and nothing else. */
export type Parcel<T extends TableName, C extends Column<T>, G extends string> = Pick<
  TableRow<T>,
  C
> &
  Record<G, string | null>

/** One kind of row that waits on the phone for a server: everything in which they differ. */
export interface Outgoing<T extends TableName, C extends Column<T>, G extends string> {
  /** For the user: 换表数据. */
  title: string
  table: T
  /** The column that tells whose a row is. Where it is empty, whoever holds the phone sends the row. */
  owner: Column<T>
  /**
   * A colleague's rows wait until he signs in again. With `all` they follow the user's own, each colleague's in a packet
   * of their own: what the server refuses there waits for him all the same.
   */
  reach?(): Reach
  /**
   * What a packet is made of. `post` sees no other column, and a row counts as sent only while it holds what `post`
   * saw: so nothing can be marked that wasn't sent.
   */
  columns: readonly C[]
  /** The same from other tables, in SQL: the server's ids of the row's photos. */
  gathers?: Readonly<Record<G, string>>
  /** How the server's refusals and the user call a row. */
  name: NoInfer<C>
  /** Which rows wait; without it those that are done and unsent. */
  waits?(): Condition
  /** In SQL: what must be with the server before, and what is said of a row that therefore stays. */
  after?: { sql: string; otherwise: string }
  /** Rows that their maker is about to change, and why they stay: asked before each packet, for he works on meanwhile. */
  held?(rowids: readonly number[], maker: string): Promise<ReadonlyMap<number, string>>
  /** In SQL: rows for which this is smaller go first, in packets of their own: the server needs them for the others. */
  inTurn?: string
  /**
   * Rows travel singly, so many at the same time: one that is refused or large holds up no other. Without it all rows
   * make one packet, and what follows in a round waits until that was taken.
   */
  singly?: number
  /**
   * Sends a packet. `keeps` is written together with the mark: the server's id of a photo. `isAgain`: the packet, or a
   * part of it, went out before and got no answer.
   */
  post(
    rows: Parcel<T, NoInfer<C>, G>[],
    isAgain: boolean,
  ): Promise<PacketAnswer & { keeps?: Partial<TableRow<NoInfer<T>>> }>
  /** What else a row holds once it was taken; `gone` when it leaves the phone. */
  taken?: 'gone' | ((row: Parcel<T, NoInfer<C>, G>) => Partial<TableRow<T>> | 'gone')
  /** Why an accepting server leaves out those that it names, where that is known. */
  leftOut?: string
  /** What is over with the rows of a packet: doubles of a task, photos that no other packet shall name. */
  also?(taken: Parcel<T, NoInfer<C>, G>[]): Change[]
  /** What a row becomes that its user gives up, since the server will never take it: an open task, or `gone`. */
  givenUp: 'gone' | Partial<TableRow<T>> | ((row: TableRow<T>) => Partial<TableRow<T>>)
  /** What else a refused row holds beside its `refusal`; `gone` when it is of no use any more. */
  refused?(row: Parcel<T, NoInfer<C>, G>, reason: string): Partial<TableRow<T>> | 'gone'
}
