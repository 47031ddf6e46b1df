import type { MeterTask } from '@/api/meterTasks'
import { text } from '@/common/stored'
import { scanned, type Check, type Field, type Option } from '@/engines/forms'

/** What a fitter tells of a meter that he changed. */
export interface ChangedMeter {
  way?: Option
  date: string
  newMeterNo: string
  /** At which the old meter was taken off, and the new one begins. */
  oldTo: string
  newTo: string
  remark: string
  /** The old meter stays, and its numbers can't be typed over. */
  locked?: boolean
  /** The old meter's reading when the new start was taken from it. */
  copiedTo?: string
}

const locked = (change: ChangedMeter) => change.locked ?? false

type Follow = (change: ChangedMeter) => void

/** The old meter at the left, the new one at the right. `follow`: what a way, or the old reading, means for their numbers. */
export const changeFields = (
  task: MeterTask,
  ways: () => Option[],
  follow: { way?: Follow; oldTo?: Follow } = {},
): Field<ChangedMeter>[] => [
  { kind: 'choice', name: 'way', label: '换表方式：', options: ways, changed: follow.way },
  { kind: 'date', name: 'date', label: '换表日期：', years: [60, 1] },
  {
    kind: 'line',
    label: '旧表身号：',
    text: () => text(task.oldMeterNo),
    narrow: true,
    opensCard: true,
  },
  {
    kind: 'text',
    name: 'newMeterNo',
    label: '新表身号：',
    aid: scanned,
    locked,
    narrow: true,
  },
  {
    kind: 'number',
    name: 'oldTo',
    label: '拆表底度：',
    marked: true,
    locked,
    changed: follow.oldTo,
    narrow: true,
  },
  { kind: 'number', name: 'newTo', label: '新表底度：', locked, narrow: true },
]

export const remarkField = {
  kind: 'longText',
  name: 'remark',
  label: '备注信息：',
  opensCard: true,
} as const satisfies Field<ChangedMeter>

/** What no change goes without, in the order of the form. */
export const needed = {
  way: { at: 'way', text: '请选择换表方式' },
  date: { at: 'date', text: '请选择换表时间' },
  newMeterNo: { at: 'newMeterNo', text: '请填写新表身号' },
  newTo: { at: 'newTo', text: '请填写新表底度' },
} as const satisfies Record<string, Check<ChangedMeter>>
