import type { Condition } from '@/common/sqllite_utils/condition'
import type { TableName } from '@/common/sqllite_utils/schema'
import type { Change } from '@/common/sqllite_utils/sqlutil'
import type { Column, Outgoing, Parcel } from './outgoing'

const UNSENT: Condition = { sql: 'finished is 1 and isupload is not 1' }

/** All that an outbox says to the database about its rows, as long as the same person sends. */
export function statementsOf<T extends TableName, C extends Column<T>, G extends string>(
  kind: Outgoing<T, C, G>,
) {
  const { table } = kind
  const ready = kind.after?.sql ?? 'true'
  const parts = [
    ...kind.columns.map((column) => ({ name: column as string, sql: `"${column}"` })),
    ...Object.entries<string>(kind.gathers ?? {}).map(([name, sql]) => ({ name, sql: `(${sql})` })),
  ]
  const waits = { values: [], ...(kind.waits?.() ?? UNSENT) }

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
    /** The rows that wait, in the order of the table. */
    list(only: Condition): Required<Condition> {
      return {
        sql: `select rowid, "${kind.name}" name from "${table}"
          where (${waits.sql}) and (${only.sql}) order by rowid`,
        values: [...waits.values, ...(only.values ?? [])],
      }
    },

    /** Those of them that wait still, as they are now. */
    read(rowids: readonly number[]): Required<Condition> {
      return {
        sql: `select rowid, (${ready}) ready, ${parts.map((part) => `${part.sql} "${part.name}"`).join()}
          from "${table}"
          where rowid in (select value from json_each(?)) and (${waits.sql}) order by rowid`,
        values: [JSON.stringify(rowids), ...waits.values],
      }
    },

    /** Changes a row that waits and still holds what was sent. */
    ifSame(rowid: number, sent: Parcel<T, C, G>, values: object | undefined): Change {
      const same = parts.map((part) => `${part.sql} is ?`).join(' and ')
      return change(values, {
        sql: `rowid = ? and (${waits.sql}) and (${ready}) and ${same}`,
        values: [rowid, ...waits.values, ...parts.map(({ name }) => (sent as Values)[name])],
      })
    },

    /** Changes a row that waits, whatever it holds. */
    ifWaiting(row: { rowid: number; name: unknown }, values: object): Change {
      return change(values, {
        sql: `rowid = ? and "${kind.name}" is ? and (${waits.sql})`,
        values: [row.rowid, row.name, ...waits.values],
      })
    },
  }
}

type Values = Record<string, unknown>
