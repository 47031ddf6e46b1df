import { useMemoryDatabase } from '@/platform/database.memory'
import { createStatement, tables, type TableName } from './schema'
import { createTable, insertSql } from './sqlutil'

/** For unit tests: every table of a new phone, empty. */
export async function newPhone() {
  const database = await useMemoryDatabase()
  for (const table of Object.keys(tables) as TableName[]) await createTable(createStatement(table))
  return database
}

/** Rows as a download or a page would leave them; what they don't name stays NULL. */
export async function onPhone(table: TableName, ...rows: object[]): Promise<void> {
  for (const row of rows) await insertSql(table, Object.keys(row).join(), [row])
}
