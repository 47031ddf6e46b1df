import { draftOf, draftsBeginning } from '@/common/drafts'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { taskKeySql, type TaskTable } from './taskTables'

/** The drafts of forms end with their tasks: once the server has the result, or the task has left the phone. */
export async function endDrafts(table: TaskTable): Promise<void> {
  for (const [id] of draftsBeginning(`${table}|`)) {
    const sql = `select 1 from "${table}" where isupload is not 1 and instr(?, ${taskKeySql(table)}) = 1 limit 1`
    if (!(await selectSql(sql, 'smartphone', [id])).length) draftOf(id).drop()
  }
}
