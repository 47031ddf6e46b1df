import { all, type Condition } from '@/common/sqllite_utils/condition'
import { columnsOf, type TableName } from '@/common/sqllite_utils/schema'
import type { Change } from '@/common/sqllite_utils/sqlutil'
import { isOwn, UNSENT } from '@/common/tasks'
import type { Column, Outgoing, Parcel } from './outgoing'

/** All that an outbox says to the database about its rows, as long as the same person sends. */
export function statementsOf<T extends TableName, C extends Column<T>, G extends string>(
  kind: Outgoing<T, C, G>,
) {
  const { table, owner } = kind
  const ready = kind.after?.sql ?? 'true'
  const parts = [
    ...kind.columns.map((column) => ({ name: column as string, sql: `"${column}"` })),
    ...Object.entries<string>(kind.gathers ?? {}).map(([name, sql]) => ({ name, sql: `(${sql})` })),
  ]
  const own = isOwn(owner)
  const waits = all(kind.waits?.() ?? UNSENT)
  const remembers = columnsOf(table).includes('refusal')
  const refusal = remembers ? 'refusal' : 'null'

  /** `undefined` deletes the row. */
  function change(values: object | undefined, where: Required<Condition>): Change {
    const columns = Object.keys(values ?? {}).map((column) => `"${column}" = ?`)
    const what = values ? `update "${table}" set ${columns.join()}` : `delete from "${table}"`
    return {
      sql: `${what} where ${where.sql}`,
      values: [...Object.values(values ?? {}), ...where.values],
    }
  }

  return {
    /** What a row remembers of its refusal, where its table can. */
    refusal: (reason: string | null) => (remembers ? { refusal: reason } : {}),

    /** The rows that wait, in turn, the user's own before his colleagues'. `colleague` is empty for his own. */
    list(only: Condition): Required<Condition> {
      const rows = all(waits, kind.reach?.() === 'all' ? 'true' : own, only)
      return {
        sql: `select rowid, "${kind.name}" name, case when ${own.sql} then '' else "${owner}" end colleague,
            ${kind.inTurn ?? 'null'} turn, ${refusal} said
          from "${table}" where ${rows.sql} order by turn, colleague, rowid`,
        values: [...own.values, ...rows.values],
      }
    },

    /** Those of them that wait still, as they are now. */
    read(rowids: readonly number[]): Required<Condition> {
      return {
        sql: `select rowid, (${ready}) ready, ${refusal} said,
            ${parts.map((part) => `${part.sql} "${part.name}"`).join()}
          from "${table}"
          where rowid in (select value from json_each(?)) and ${waits.sql}`,
        values: [JSON.stringify(rowids), ...waits.values],
      }
    },

    /** Changes a row that waits and still holds what was sent. */
    ifSame(rowid: number, sent: Parcel<T, C, G>, values: object | undefined): Change {
      const same = parts.map((part) => `${part.sql} is ?`).join(' and ')
      return change(values, {
        sql: `rowid = ? and ${waits.sql} and (${ready}) and ${same}`,
        values: [rowid, ...waits.values, ...parts.map(({ name }) => (sent as Values)[name])],
      })
    },

    /** A row that waits, and whether it is the user's. */
    whose: (row: NamedRow): Required<Condition> => ({
      sql: `select *, ${own.sql} own from "${table}" where rowid = ? and "${kind.name}" is ? and ${waits.sql}`,
      values: [...own.values, row.rowid, row.name, ...waits.values],
    }),

    /** Changes a row that waits, whatever it holds. */
    ifWaiting: (row: NamedRow, values: object | undefined): Change =>
      change(values, {
        sql: `rowid = ? and "${kind.name}" is ? and ${waits.sql}`,
        values: [row.rowid, row.name, ...waits.values],
      }),
  }
}

export interface NamedRow {
  rowid: number
  name: unknown
}

type Values = Record<string, unknown>
