import { dictionary, optionsOf } from '@/common/dictionary'
import { text } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import { code, type Form } from '@/engines/forms'
import { optionNamed } from '../../supply/reports'
import { remarkField } from '../changeFields'
import {
  currentTask,
  dayOf,
  photoFile,
  photosOf,
  saving,
  unlessLeft,
  wantsToSave,
  type Result,
} from './result'
import { standing, type Standing } from './change'
import { shownRemark } from './works'

const ways = () => optionsOf(dictionary.caption('拆表方式'))

/** A meter that is taken away without a network. */
export async function keptDismantling(meter: Standing): Promise<Form<Result> | undefined> {
  const task = await currentTask('tb_task_cb')
  if (!task) return undefined
  return {
    id: taskKey('tb_task_cb', task),
    customer: task,
    values: {
      way:
        ways().find(({ value }) => task.finished && value === task.rmType) ??
        optionNamed(ways(), '卸表'),
      date: dayOf(task, task.rmDate),
      oldTo: text(task.oldTo),
      remark: shownRemark(task.remark),
      dial: [],
      post: [],
    },
    fields: [
      { kind: 'choice', name: 'way', label: '拆表方式：', options: ways },
      { kind: 'date', name: 'date', label: '拆表日期：', years: [60, 1] },
      {
        kind: 'line',
        label: '旧表身号：',
        text: () => text(task.oldMeterNo),
        narrow: true,
        opensCard: true,
      },
      { kind: 'number', name: 'oldTo', label: '拆表底度：', narrow: true },
      ...standing(meter),
      {
        ...photosOf('tb_task_cb', task, 'CB1'),
        name: 'dial',
        label: '拆表底度',
        narrow: true,
        opensCard: true,
      },
      { ...photosOf('tb_task_cb', task, 'CB3'), name: 'post', label: '表柱', narrow: true },
      remarkField,
    ],
    actions: [
      saving(
        'tb_task_cb',
        task,
        [
          ...unlessLeft<Result>([
            { at: 'way', text: '请选择拆表方式' },
            { at: 'date', text: '请选择拆表日期' },
            { at: 'oldTo', text: '请填写拆表底度' },
            { at: 'dial', text: '拆表底度需要拍照片' },
            { at: 'post', text: '表柱需要拍照片' },
          ]),
          wantsToSave(task),
        ],
        ({ way, date, oldTo, remark, dial, post }) => ({
          rmType: code(way),
          rmDate: date,
          oldTo,
          remark,
          photoFile: photoFile(dial, post),
        }),
      ),
    ],
  }
}
