import type { TableRow } from '@/common/sqllite_utils/schema'
import { nameOf } from '@/common/coded'
import { flag, text } from '@/common/stored'

export interface CardLine {
  label: string
  value: string
  /** A long text that gets a line of its own. */
  wide?: boolean
  strong?: boolean
}

export interface CardTag {
  text: string
  kind: 'ok' | 'warn' | 'bad'
}

/** What a task's card tells. */
export interface CardContent {
  /** The place in the book, at the left. */
  number?: string
  name: string
  tags?: readonly CardTag[]
  lines: readonly CardLine[]
  /** What was read, in a box of its own. */
  result?: readonly CardLine[]
}

type Reading = Partial<
  Pick<
    TableRow<'tb_task'>,
    'finished' | 'isupload' | 'cycleFinish' | 'preTo' | 'thisTO' | 'byyl' | 'waterState'
  >
>

/** Whether a reading has reached the server; nothing before there is one. */
export function uploadTags({ finished, isupload }: Reading): CardTag[] {
  if (!flag(finished)) return []
  return [flag(isupload) ? { text: '已上传', kind: 'ok' } : { text: '未上传', kind: 'warn' }]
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
