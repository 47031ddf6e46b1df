import { uploadRemoMeterInfo, type MeterTask } from '@/api/meterTasks'
import { dictionary, optionsOf } from '@/common/dictionary'
import { SUPPLY_TASK } from '@/common/openedTasks'
import { Problem } from '@/common/problemText'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { ask, codes, type Form, type Option } from '@/engines/forms'
import { businessPhotos, type Photo } from '@/engines/photos'
import type { ReadOnlyField } from '@/engines/records'
import { navigation } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'
import { questionAbout } from './kept/result'
import { shownRemark } from './kept/works'

/** The task of a closed account that was tapped last. */
export const openArrearsTask = () => storage.get<MeterTask>(SUPPLY_TASK)

const works: Record<string, string> = { QF: '欠费拆表', QT: '欠费停水' }

export const arrearsLines: ReadOnlyField<MeterTask>[] = [
  { label: '口径：', shows: 'caliber', names: 'caliber' },
  {
    label: '拆表类型：',
    shows: ({ type }) => works[text(type)] ?? text(type),
    names: 'clerktype',
  },
  { label: '旧表身号：', shows: 'oldMeterNo', strong: true },
  { label: '上期行至：', shows: 'oldTo' },
  {
    label: '施工员：',
    shows: ({ userNo }) =>
      text(userNo) === storedText('userno') ? storedText('username') : text(userNo),
    names: 'tableclerk',
  },
  { label: '联系电话：', shows: 'linktel', does: 'call' },
  { label: '手机号码：', shows: 'phone', does: 'call' },
  { label: '拆表原因：', shows: 'reason' },
  { label: '备注：', shows: ({ remark }) => shownRemark(remark) },
]

interface Removal {
  oldTo: string
  rmDate: string
  rmType?: Option
  remark: string
  photoFile: Photo[]
}

/** A meter that was taken away because its customer doesn't pay. */
export function arrearsRemoval(): Form<Removal> | undefined {
  const task = openArrearsTask()
  if (!task) return undefined
  const { id, clientId, oldMeterNo } = task
  return {
    id: `arrears task ${id}`,
    customer: task,
    values: {
      oldTo: '',
      rmDate: showTimeYMD1(),
      rmType: undefined,
      remark: shownRemark(task.remark),
      photoFile: [],
    },
    fields: [
      { kind: 'line', label: '表身号：', text: () => text(oldMeterNo), narrow: true },
      { kind: 'line', label: '上期行至：', text: () => text(task.oldTo), narrow: true },
      { kind: 'number', name: 'oldTo', label: '拆表底度：', marked: true },
      { kind: 'date', name: 'rmDate', label: '拆表日期：', marked: true, years: [70, 2] },
      {
        kind: 'choice',
        name: 'rmType',
        label: '拆表方式：',
        marked: true,
        options: () => optionsOf(dictionary.kind('rtableway'), '请选择'),
      },
      { kind: 'longText', name: 'remark', label: '备注：', placeholder: '请添加备注' },
      {
        kind: 'photos',
        name: 'photoFile',
        label: '上传图片：',
        album: businessPhotos(text(clientId)),
        max: 9,
        whenFull: 'clear and pick',
        opensCard: true,
      },
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          ({ rmType: way, oldTo }) =>
            ask(questionAbout({ way, oldTo }, text(task.oldTo), '是否提交数据'))(),
        ],
        async run(answers) {
          const { oldTo, ...removal } = codes(answers)
          const done = { id, clientId, oldMeterNo, oldTo: oldTo || undefined, ...removal }
          // This reply says yes with a number only.
          if ((await uploadRemoMeterInfo(done)).code !== 200) throw new Problem('上传失败')
          return '提交成功'
        },
        // Past the task's page, which offers it still, to the list.
        after: () => navigation.back(2),
      },
    ],
  }
}
