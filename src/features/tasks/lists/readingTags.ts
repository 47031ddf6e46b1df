import type { TableRow } from '@/common/sqllite_utils/schema'
import { nameOf } from '@/common/coded'
import { flag, text } from '@/common/stored'
import { unsavedFigure, type ReadingTable } from '@/common/tasks'
import type { CardLine, CardTag } from '@/engines/lists'
import type { TaskRow } from '@/features/reading'

type Reading = Partial<
  Pick<
    TableRow<'tb_task'>,
    'finished' | 'isupload' | 'cycleFinish' | 'preTo' | 'thisTO' | 'byyl' | 'waterState'
  >
>

/** Whether a reading has reached the server; nothing before there is one. */
export function uploadTags({
  finished,
  isupload,
}: Pick<Reading, 'finished' | 'isupload'>): CardTag[] {
  if (!flag(finished)) return []
  return [flag(isupload) ? { text: '已上传', kind: 'ok' } : { text: '未上传', kind: 'warn' }]
}

/** The same, and whether the reader has typed a reading that he didn't save. */
export function readingTags(row: Partial<TaskRow>, table: ReadingTable = 'tb_task'): CardTag[] {
  const isTyped = unsavedFigure(table, row) !== undefined
  return [...uploadTags(row), ...(isTyped ? [{ text: '未保存', kind: 'warn' } as const] : [])]
}

/** Where the meter's periodic check stands, if it has one. */
export function checkTags({ cycleFinish }: Reading): CardTag[] {
  const state = text(cycleFinish)
  if (state === '2') return [{ text: '已周期检', kind: 'ok' }]
  return ['0', '1'].includes(state) ? [{ text: '未周期检', kind: 'bad' }] : []
}

export const thisReading = ({ thisTO }: Reading): CardLine => ({
  label: '本期行至：',
  value: text(thisTO),
  strong: true,
})

export const wholeReading = (row: Reading): CardLine[] => [
  { label: '上期行至：', value: text(row.preTo) },
  thisReading(row),
  { label: '实用水量:', value: text(row.byyl), strong: true },
  { label: '用水状态：', value: nameOf(row.waterState) },
]
