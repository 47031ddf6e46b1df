import { createStatement, tables, toDoTables } from '@/common/sqllite_utils/schema'
import type { TableName } from '@/common/sqllite_utils/schema'
import { createTable } from '@/common/sqllite_utils/sqlutil'
import { thisArea } from '@/config/thisArea'

/** Creates the tables that are missing; those that exist stay as they are. */
export function createLocalTables(): void {
  for (const table of Object.keys(tables) as TableName[]) {
    if (toDoTables.includes(table) && !thisArea.isShowAgency) continue
    // `DatabaseNotice` tells if the database can't be opened. Any other fault shows at the first query of a page.
    createTable(createStatement(table)).catch(() => {})
  }
}
