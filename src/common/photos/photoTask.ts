import { selectSql } from '@/common/sqllite_utils/sqlutil'
import type { TableName } from '@/common/sqllite_utils/schema'

const photographed = ['tb_task', 'tb_task_fh', 'tb_task_fc', 'tb_task_ck'] as const

/** The task table that a page was asked for; a page's query is no place to name any other. */
export function photoTable(asked: string | undefined): TableName {
  return photographed.find((table) => table === asked) ?? 'tb_task'
}

export interface PhotoTaskState {
  finished: number | null
  isupload: number | null
}

/** How far the customer's task is; undefined when the phone has none. */
export async function photoTaskState(
  clientId: string,
  table: TableName,
): Promise<PhotoTaskState | undefined> {
  const sql = `select finished, isupload from "${table}" where clientId = ?`
  return (await selectSql<PhotoTaskState>(sql, 'smartphone', [clientId]))[0]
}
