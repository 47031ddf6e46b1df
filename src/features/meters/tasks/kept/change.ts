import { dictionary, optionsOf } from '@/common/dictionary'
import { text } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import { code, type Form, type Option } from '@/engines/forms'
import type { Photo } from '@/engines/photos'
import { optionNamed } from '../../supply/reports'
import { changeFields, needed, remarkField, type ChangedMeter } from '../changeFields'
import {
  NEW,
  currentTask,
  dayOf,
  photoFile,
  photosOf,
  saving,
  unlessLeft,
  wantsToSave,
  type Result,
} from './result'
import { asOwnWords, remarkSoFar, type KeptTask } from './works'

type Task = KeptTask<'tb_task_hb'>

const ways = () => optionsOf(dictionary.caption('换表方式'))

/** Ways that put the old meter back: what was read off it stands for the new one, too. */
const oldMeterStays: Record<string, { locked: boolean }> = {
  YT: { locked: true },
  KF: { locked: false },
}
const NEVER_OFFERED = 'FZ'
/** Of these types of task nobody can say beforehand what is to be done. */
const openTypes = ['FZ', 'FJ', 'KF']

function offeredFor({ type, reason }: Task): Option[] {
  const offered = ways().filter(({ value }) => value !== NEVER_OFFERED)
  const isOpen = type === 'FJ' || reason === 'KF'
  return isOpen ? offered : offered.filter(({ text }) => [NEW, '不处理'].includes(text))
}

function firstWay({ chType, type }: Task): Option | undefined {
  if (text(chType)) return ways().find(({ value }) => value === chType)
  return openTypes.includes(text(type)) ? undefined : optionNamed(ways(), NEW)
}

interface KeptChange extends ChangedMeter, Result {
  newDial: Photo[]
}

/** How the customer's meter stands at the server, if it could be asked. */
export interface Standing {
  thisTo?: string
  thisCopyDate?: string
}
export const standing = ({ thisTo, thisCopyDate }: Standing) =>
  [
    { label: '本期行至：', value: text(thisTo) },
    { label: '本期抄表日：', value: text(thisCopyDate) },
  ].map(
    ({ label, value }) =>
      ({
        kind: 'line',
        label,
        text: () => value,
        shown: () => value !== '',
        narrow: true,
      }) as const,
  )

/** A meter that is changed without a network. */
export async function keptChange(meter: Standing): Promise<Form<KeptChange> | undefined> {
  const task = await currentTask('tb_task_hb')
  if (!task) return undefined
  const oldMeterNo = text(task.oldMeterNo)
  return {
    id: taskKey('tb_task_hb', task),
    customer: task,
    values: {
      way: firstWay(task),
      date: dayOf(task, task.chDate),
      newMeterNo: text(task.newMeterNo),
      oldTo: text(task.oldTo),
      newTo: text(task.newTo) || '0',
      remark: remarkSoFar(task),
      dial: [],
      newDial: [],
      post: [],
      locked: false,
      copiedTo: text(task.oldTo),
    },
    fields: [
      ...changeFields(task, () => offeredFor(task), {
        way(change) {
          const rule = oldMeterStays[code(change.way)]
          change.locked = rule?.locked ?? false
          if (!rule) return
          change.newMeterNo = oldMeterNo
          change.newTo = change.copiedTo = change.oldTo
        },
        oldTo(change) {
          // Another start was typed on purpose.
          if (!oldMeterStays[code(change.way)] || change.newTo !== change.copiedTo) return
          change.newTo = change.copiedTo = change.oldTo
        },
      }),
      ...standing(meter),
      {
        ...photosOf('tb_task_hb', task, 'HB1'),
        name: 'dial',
        label: '拆表底度',
        narrow: true,
        opensCard: true,
      },
      { ...photosOf('tb_task_hb', task, 'HB2'), name: 'newDial', label: '新表起度', narrow: true },
      { ...photosOf('tb_task_hb', task, 'HB3'), name: 'post', label: '表柱', narrow: true },
      remarkField,
    ],
    actions: [
      saving(
        'tb_task_hb',
        task,
        [
          ...unlessLeft<KeptChange>([
            needed.way,
            needed.date,
            needed.newMeterNo,
            needed.newTo,
            {
              at: 'newMeterNo',
              text: '旧表身号不能与新表身号相同',
              wrong: ({ way, newMeterNo }) => way?.text === NEW && newMeterNo === oldMeterNo,
            },
            { at: 'dial', text: '拆表底度需要拍照片' },
            { at: 'newDial', text: '新表起度需要拍照片' },
            { at: 'post', text: '表柱需要拍照片' },
          ]),
          wantsToSave(task),
        ],
        ({ way, date, newMeterNo, oldTo, newTo, remark, dial, newDial, post }) => ({
          chType: code(way),
          chDate: date,
          newMeterNo,
          oldTo,
          newTo,
          // Behind the first "," comes what the server says, should it refuse.
          remark: `${asOwnWords(remark)},`,
          photoFile: photoFile(dial, newDial, post),
        }),
      ),
    ],
  }
}
