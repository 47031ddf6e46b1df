import type { TaskCounts } from './taskCounts'
import type { CountRow } from './CountCard.vue'

/** The lines of a table's counts: `work` is what is done with its tasks, 抄表 or the like. */
export function taskRows(
  work: string,
  { read, unread, sent, waiting, total }: TaskCounts,
  { withTotals = false } = {},
): CountRow[] {
  const all = withTotals ? total : undefined
  const done = withTotals ? read : undefined
  return [
    { label: `已${work}数据：`, count: read, outOf: all, parts: ['sent', 'waiting'] },
    { label: `未${work}数据：`, count: unread, outOf: all, parts: ['open'] },
    { label: `已${work}已上传数据：`, count: sent, outOf: done, parts: ['sent'] },
    { label: `已${work}未上传数据：`, count: waiting, outOf: done, parts: ['waiting'] },
  ]
}
