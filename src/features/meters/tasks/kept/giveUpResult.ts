import { askToGiveUp } from '@/engines/outbox'
import { forgetResult } from './result'
import { changes, removals } from './taskOutboxes'
import type { KeptTable, KeptTask } from './works'

/** Makes a result a task again that the server will never take. */
export async function giveUpResult(
  table: KeptTable,
  task: KeptTask & { rowid: number },
): Promise<boolean> {
  const results = table === 'tb_task_hb' ? changes : removals
  if (!(await askToGiveUp(results, { rowid: task.rowid, name: task.clientId }))) return false
  await forgetResult(table, task)
  return true
}
