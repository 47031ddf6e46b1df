import {
  database,
  DatabaseError,
  FORBIDDEN,
  type Affected,
  type Check,
  type Row,
} from '@/platform/database'
import { createStatement, tables, type TableName } from './schema'
import { householdRows, toDoBillRows } from './workflowRows'

// The names here, and the arguments in their order, are shared with other programs: also those that nothing here uses.

/** There is one database; callers may name it. */
export const config = { dbName: 'smartphone' } as const
export type DatabaseName = typeof config.dbName
type Values = readonly unknown[]

export type Change =
  | { sql: string; values?: Values }
  | { insert: TableName; columns: string; rows: readonly object[] }
  | Check

/** Opens the database, once a start. Statements issued meanwhile wait for it. */
export function openDb(): void {
  database.open(tables).catch(() => {
    // `database.state` and `database.problem` tell the user.
  })
}

export const sOpenDatabase = (): boolean => database.isOpen()

/** Once all statements before it are done. The next one opens it again. */
export const closeDb = (): Promise<void> => database.close()

export function createTable(statement: string, _dbName?: DatabaseName): Promise<Affected> {
  return database.run(statement)
}

/** Tells the diagnostic log how it ended. Statements hold no values, so nothing about people gets there. */
async function logged<T>(label: string, work: Promise<T>): Promise<T> {
  try {
    const result = await work
    console.debug(label, result)
    return result
  } catch (error) {
    console.debug(label, error)
    throw error
  }
}

const creating = (table: TableName) => () => createTable(createStatement(table))

export const createTables = creating('tb_task')
export const createTables_fh = creating('tb_task_fh')
export const createTables_fc = creating('tb_task_fc')
export const createTables_xj = creating('tb_task_xj')
export const createTables_pc = () => logged('表创建成功 ：', creating('tb_task_pc')())
export const createTables_ck = creating('tb_task_ck')
export const createTables_cycle = creating('tb_task_cycle')
export const createTables_supply = creating('tb_task_supply')
export const createTablesTear = creating('tb_task_cb')
export const createTablesChangeMeter = creating('tb_task_hb')
export const createTables_process = creating('tb_sys_data')
export const createTables_ProList = creating('tb_data_list')
export const Signin = creating('Signin')

export function dropTable(table: TableName, _dbName?: DatabaseName): Promise<Affected> {
  return database.run(`drop table "${table}"`)
}

export async function selectSql<R = Row>(
  sql: string,
  _dbName?: DatabaseName,
  values?: Values,
): Promise<R[]> {
  return (await database.select(sql, values)) as R[]
}

/** Runs any statement that changes rows. */
export async function updateSql(
  sql: string,
  _dbName?: DatabaseName,
  values?: Values,
): Promise<Affected> {
  return logged(`sql : ${sql}`, database.run(sql, values))
}

export function deleteSql(
  table: TableName,
  condition: string,
  _dbName?: DatabaseName,
  values?: Values,
): Promise<Affected> {
  const sql = `delete from "${table}" where ${condition}`
  return logged(`sql : ${sql}`, database.run(sql, values))
}

/** Every value goes in as text; the column's type decides how it is kept. */
function asText(table: TableName, columns: string, rows: readonly object[]) {
  const names = columns.split(',').map((name) => name.trim())
  return {
    insert: table,
    columns: names,
    rows: rows.map((row) => names.map((name) => String((row as Record<string, unknown>)[name]))),
  }
}

/** Inserts the rows and gives their number. A refused row rejects; the others stay in. */
export async function insertSql(
  table: TableName,
  columns: string,
  rows: readonly object[],
  _dbName?: DatabaseName,
): Promise<number> {
  const { inserted, firstError } = await database.insertRows(asText(table, columns, rows))
  if (firstError) throw firstError
  return inserted
}

/** The same, described by one record. */
export function execSql(insert: {
  option?: 'insert into'
  tablename: TableName
  columns: string
  data: readonly object[]
  dbname?: DatabaseName
}): Promise<number> {
  return insertSql(insert.tablename, insert.columns, insert.data, insert.dbname)
}

/** Inserts to-do bills as the workflow engine lists them. */
export function insertSql_Add(
  table: TableName,
  bills: readonly object[],
  dbName?: DatabaseName,
): Promise<number> {
  const { columns, rows } = toDoBillRows(bills)
  return insertSql(table, columns, rows, dbName)
}

/** Inserts an installation bill's households as the workflow engine lists them. */
export function insertSql_Addd(
  table: TableName,
  households: readonly object[],
  dbName?: DatabaseName,
): Promise<number> {
  const { columns, rows } = householdRows(households)
  return insertSql(table, columns, rows, dbName)
}

/** One of the changes was a check, and it found a row: none of them was made. */
export const isForbidden = (error: unknown) =>
  error instanceof DatabaseError && error.code === FORBIDDEN

/** Runs changes that belong together: all or none of them, in one commit. */
export async function together(changes: readonly Change[]): Promise<Affected[]> {
  if (!changes.length) return []
  return database.transaction(
    changes.map((change) =>
      'insert' in change ? asText(change.insert, change.columns, change.rows) : change,
    ),
  )
}
