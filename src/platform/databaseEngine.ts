import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { Failure } from './databaseError'

export type SqlValue = string | number | null
export type Row = Record<string, SqlValue>
export interface Affected {
  rowsAffected: number
}
export interface BoundStatement {
  sql: string
  values: SqlValue[]
}
/** Rows to insert, each as the JSON text of its values in the order of `columns`. */
export interface PackedRows {
  insert: string
  columns: string[]
  rows: string[]
}
export interface Inserted {
  inserted: number
  firstError?: Failure
}

/** What the database does, each with one argument, so that a call can travel as a message. */
export interface Engine {
  select(statement: BoundStatement): Row[]
  run(statement: BoundStatement): Affected
  insertRows(batch: PackedRows): Inserted
  transaction(work: (BoundStatement | PackedRows)[]): Affected[]
}

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`

/**
 * One JSON text a row, taken apart by SQLite itself, costs far less than carrying every value of
 * a wide row over by itself.
 */
const insertStatement = ({ insert, columns }: PackedRows) =>
  `insert into ${quoted(insert)}(${columns.map(quoted).join()}) ` +
  `select ${columns.map((_, i) => `row->>${i}`).join()} from (select jsonb(?) row)`

export function createEngine(sqlite: Sqlite3Static, db: Database): Engine {
  const inTransaction = () => !sqlite.capi.sqlite3_get_autocommit(db)

  function failure(error: unknown, statement: string): Failure {
    const code = error instanceof sqlite.SQLite3Error ? error.resultCode : 0
    return { message: error instanceof Error ? error.message : String(error), statement, code }
  }

  /** Lets a failure leave with its statement beside it. */
  function naming<T>(sql: string, work: () => T): T {
    try {
      return work()
    } catch (error) {
      throw failure(error, sql)
    }
  }

  function select({ sql, values }: BoundStatement): Row[] {
    return naming(sql, () => {
      const statement = db.prepare(sql)
      try {
        if (values.length) statement.bind(values)
        const names = statement.columnCount ? statement.getColumnNames() : []
        const rows: Row[] = []
        while (statement.step()) {
          const row: Row = {}
          names.forEach((name, i) => {
            const value = statement.get(i)
            // An identity number has more digits than a number keeps.
            row[name] = typeof value === 'bigint' ? String(value) : (value as SqlValue)
          })
          rows.push(row)
        }
        return rows
      } finally {
        statement.finalize()
      }
    })
  }

  function run({ sql, values }: BoundStatement): Affected {
    return naming(sql, () => {
      const before = db.changes(true)
      db.exec(sql, values.length ? { bind: values } : {})
      return { rowsAffected: db.changes(true) - before }
    })
  }

  /** Inserts row by row; `refused` hears of each failure and may throw to end it. */
  function insertEach(batch: PackedRows, refused: (error: Failure) => void): number {
    const sql = insertStatement(batch)
    const statement = naming(sql, () => db.prepare(sql))
    let inserted = 0
    try {
      for (const row of batch.rows) {
        try {
          statement.bind(1, row).stepReset()
          inserted++
        } catch (error) {
          // The statement's own reset would raise the same error again.
          sqlite.capi.sqlite3_reset(statement)
          refused(failure(error, sql))
        }
      }
    } finally {
      statement.finalize()
    }
    return inserted
  }

  function atOnce<T>(work: () => T): T {
    db.exec('begin')
    try {
      const result = work()
      naming('commit', () => db.exec('commit'))
      return result
    } catch (error) {
      if (inTransaction()) db.exec('rollback')
      throw error
    }
  }

  function insertRows(batch: PackedRows): Inserted {
    if (!batch.rows.length) return { inserted: 0 }
    let firstError: Failure | undefined
    try {
      const inserted = atOnce(() =>
        insertEach(batch, (error) => {
          firstError ??= error
          // A full or failing disk makes SQLite take the whole batch back by itself.
          if (!inTransaction()) throw error
        }),
      )
      return { inserted, firstError }
    } catch (error) {
      return { inserted: 0, firstError: firstError ?? (error as Failure) }
    }
  }

  function transaction(work: (BoundStatement | PackedRows)[]): Affected[] {
    return atOnce(() =>
      work.map((step) => {
        if ('sql' in step) return run(step)
        const stop = (error: Failure) => {
          throw error
        }
        return { rowsAffected: step.rows.length ? insertEach(step, stop) : 0 }
      }),
    )
  }

  return { select, run, insertRows, transaction }
}
