import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { FORBIDDEN, type Failure } from '../DatabaseError'
import { createValues, type SqlValue } from './values'

export interface Affected {
  rowsAffected: number
}
export interface BoundStatement {
  sql: string
  values: SqlValue[]
}
export interface BoundRows {
  insert: string
  columns: string[]
  rows: SqlValue[][]
}
/** A transaction in which it finds a row is taken back whole. */
export interface BoundCheck {
  unless: string
  values: SqlValue[]
}
/** The names once and each row as a list: much lighter to hand over than records. */
export interface Selected {
  columns: string[]
  rows: SqlValue[][]
}
export interface Inserted {
  inserted: number
  firstError?: Failure
}

/** The columns of each table, in order, with their declared types. */
export type Tables = Readonly<Record<string, Readonly<Record<string, string>>>>

/** What the database does, each with one argument, so that a call can travel as a message. */
export interface Statements {
  addMissingColumns(tables: Tables): void
  select(statement: BoundStatement): Selected
  run(statement: BoundStatement): Affected
  insertRows(batch: BoundRows): Inserted
  transaction(work: (BoundStatement | BoundRows | BoundCheck)[]): Affected[]
}

/**
 * A browser charges for each access to a file, hardly for its size: with large pages a book is stored
 * in a fraction of the time. Only one window has the file open, so SQLite may keep its lock.
 */
export const fileSettings = 'pragma page_size = 32768; pragma locking_mode = exclusive'

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`

const insertStatement = ({ insert, columns }: BoundRows) =>
  `insert into ${quoted(insert)}(${columns.map(quoted).join()}) values(${columns.map(() => '?').join()})`

export function createEngine(sqlite: Sqlite3Static, db: Database): Statements {
  const { bindRow, readRow } = createValues(sqlite)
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

  function select({ sql, values }: BoundStatement): Selected {
    return naming(sql, () => {
      const statement = db.prepare(sql)
      try {
        if (values.length) statement.bind(values)
        const columns = statement.columnCount ? statement.getColumnNames() : []
        const rows: SqlValue[][] = []
        while (statement.step()) rows.push(readRow(statement, columns.length))
        return { columns, rows }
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
  function insertEach(batch: BoundRows, refused: (error: Failure) => void): number {
    const sql = insertStatement(batch)
    const statement = naming(sql, () => db.prepare(sql))
    let inserted = 0
    try {
      for (const row of batch.rows) {
        try {
          bindRow(statement, row)
          statement.stepReset()
          inserted++
        } catch (error) {
          statement.resetNoThrow()
          refused(failure(error, sql))
        }
      }
    } finally {
      statement.finalize()
    }
    return inserted
  }

  function atOnce<T>(work: () => T): T {
    naming('begin', () => db.exec('begin'))
    try {
      const result = work()
      naming('commit', () => db.exec('commit'))
      return result
    } catch (error) {
      if (inTransaction()) db.exec('rollback')
      throw error
    }
  }

  function insertRows(batch: BoundRows): Inserted {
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

  function check({ unless: sql, values }: BoundCheck): Affected {
    if (select({ sql, values }).rows.length)
      throw { message: 'Forbidden', statement: sql, code: FORBIDDEN } satisfies Failure
    return { rowsAffected: 0 }
  }

  function transaction(work: (BoundStatement | BoundRows | BoundCheck)[]): Affected[] {
    return atOnce(() =>
      work.map((step) => {
        if ('unless' in step) return check(step)
        if ('sql' in step) return run(step)
        const stop = (error: Failure) => {
          throw error
        }
        return { rowsAffected: step.rows.length ? insertEach(step, stop) : 0 }
      }),
    )
  }

  /** Brings tables that an older version of the app made up to date. Those that aren't there stay away. */
  function addMissingColumns(tables: Tables): void {
    atOnce(() => {
      for (const [table, columns] of Object.entries(tables)) {
        const found = select({
          sql: 'select lower(name) from pragma_table_info(?)',
          values: [table],
        })
        const there = new Set(found.rows.flat())
        if (!there.size) continue
        for (const [name, type] of Object.entries(columns)) {
          if (there.has(name.toLowerCase())) continue
          run({
            sql: `alter table ${quoted(table)} add column ${quoted(name)} ${type}`,
            values: [],
          })
        }
      }
    })
  }

  return { addMissingColumns, select, run, insertRows, transaction }
}
