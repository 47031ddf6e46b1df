import { createStatement, tables, toDoTables } from '@/common/sqllite_utils/schema'
import type { TableName } from '@/common/sqllite_utils/schema'
import { createTable } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'

/** Creates the tables that are missing; those that exist stay as they are. */
export function createLocalTables(): void {
  for (const table of Object.keys(tables) as TableName[]) {
    if (toDoTables.includes(table) && !thisArea.isShowAgency) continue
    // A database that can't open is told on the screen, and a page meets the rest at its own query.
    createTable(createStatement(table)).catch(() => {})
  }
}
