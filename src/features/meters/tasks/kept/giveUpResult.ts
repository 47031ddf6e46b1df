import { deletePhotos } from '@/common/photos'
import { askToGiveUp } from '@/engines/outbox'
import { changes, removals } from './taskOutboxes'
import { ownPhotos, undone } from './result'
import type { KeptTable, KeptTask } from './works'

/** Makes a result a task again that the server will never take. Its photos showed what was done, and go with it. */
export async function giveUpResult(
  table: KeptTable,
  task: KeptTask & { rowid: number },
): Promise<boolean> {
  const { title, takeBack } = table === 'tb_task_hb' ? changes : removals
  const results: Parameters<typeof askToGiveUp>[0] = {
    title,
    giveUp: (row, options) => takeBack(row, undone(table, task), options),
  }
  const photos = await ownPhotos(table, task)
  if (!(await askToGiveUp(results, { rowid: task.rowid, name: task.clientId }))) return false
  await deletePhotos(photos)
  return true
}
