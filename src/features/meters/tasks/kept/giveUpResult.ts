import { askToGiveUp } from '@/engines/outbox'
import { changes, removals } from './taskOutboxes'
import { forgetResult, undone } from './result'
import type { KeptTable, KeptTask } from './works'

/** Makes a result a task again that the server will never take. */
export async function giveUpResult(
  table: KeptTable,
  task: KeptTask & { rowid: number },
): Promise<boolean> {
  const { title, takeBack } = table === 'tb_task_hb' ? changes : removals
  const results: Parameters<typeof askToGiveUp>[0] = {
    title,
    giveUp: (row, options) => takeBack(row, undone(table, task), options),
  }
  if (!(await askToGiveUp(results, { rowid: task.rowid, name: task.clientId }))) return false
  await forgetResult(table, task)
  return true
}
