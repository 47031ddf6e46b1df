import type { Condition } from '@/common/sqllite_utils/condition'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'
import { endDrafts, isTaskTable } from '@/common/tasks'
import { doubtsOf } from './doubts'
import type { Column, Outgoing, Parcel } from './outgoing'
import { statementsOf } from './statements'

/** `colleague` is empty for the user's own rows. */
export interface ListedRow {
  rowid: number
  name: unknown
  colleague: string
  turn: string | number | null
  /** Why it was refused before; empty if only together with others. */
  said: string | null
}

/** A row as it is now, and as its packet sees it. */
export interface WaitingRow<Row> extends Pick<ListedRow, 'rowid' | 'said'> {
  name: string
  /** What must be with the server before is there. */
  ready: boolean
  row: Row
}

/** What a run reads and writes of its rows. `colleague` is whose they are, if not the user's own. */
export function rowsOf<T extends TableName, C extends Column<T>, G extends string>(
  kind: Outgoing<T, C, G>,
  colleague: string,
) {
  type Waiting = WaitingRow<Parcel<T, C, G>>

  const statements = statementsOf(kind)
  const doubts = doubtsOf(kind.table)

  return {
    list(only: Condition): Promise<ListedRow[]> {
      const { sql, values } = statements.list(only)
      return selectSql<ListedRow>(sql, 'smartphone', values)
    },

    /** In this order, without those that were sent or cancelled meanwhile. */
    async read(rowids: readonly number[]): Promise<Waiting[]> {
      const { sql, values } = statements.read(rowids)
      const found = await selectSql<Omit<Waiting, 'name' | 'row'>>(sql, 'smartphone', values)
      const places = new Map(rowids.map((rowid, place) => [rowid, place]))
      const inOrder = found.sort((a, b) => places.get(a.rowid)! - places.get(b.rowid)!)
      return inOrder.map(({ rowid, ready, said, ...columns }) => {
        const row = columns as Parcel<T, C, G>
        return { rowid, name: text(row[kind.name]), ready: Boolean(ready), said, row }
      })
    },

    /** Marks those as sent that still are what the server took. The others have changed on their way. */
    async mark(taken: Waiting[], keeps?: Partial<TableRow<T>>) {
      const becomes = (row: Waiting['row']) => {
        const now = typeof kind.taken === 'function' ? kind.taken(row) : kind.taken
        return now === 'gone'
          ? undefined
          : { isupload: 1, ...statements.refusal(null), ...keeps, ...now }
      }
      const marks = await together(
        taken.map(({ rowid, row }) => statements.ifSame(rowid, row, becomes(row))),
      )
      const done = taken.filter((_, at) => marks[at].rowsAffected)
      doubts.settle(done)
      const over = done.length ? (kind.also?.(done.map(({ row }) => row)) ?? []) : []
      // The server has the rows, whatever becomes of this.
      const ended = isTaskTable(kind.table) && done.length ? endDrafts(kind.table) : undefined
      await Promise.all([together(over), ended]).catch((error) => console.debug(kind.title, error))
      return { done, changed: taken.filter((row) => !done.includes(row)) }
    },

    /** Without a reason they were refused only together: who has one keeps that. */
    async noteRefused(rows: readonly Waiting[], reason = ''): Promise<void> {
      const refused = reason ? rows : rows.filter(({ said }) => said === null)
      const isOwn = reason && !colleague
      const notes = refused.map(({ row }) => (isOwn ? kind.refused?.(row, reason) : undefined))
      await together(
        refused.flatMap(({ rowid, row }, at) => {
          const note = notes[at]
          const now = note === 'gone' ? undefined : { ...statements.refusal(reason), ...note }
          return now && !Object.keys(now).length ? [] : statements.ifSame(rowid, row, now)
        }),
      )
      const gone = refused.filter((_, at) => notes[at] === 'gone')
      doubts.settle(gone)
      if (gone.length) await together(kind.also?.(gone.map(({ row }) => row)) ?? [])
    },
  }
}
