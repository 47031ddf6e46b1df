import { text } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import { codes, type Field, type Form, type Option } from '@/engines/forms'
import { answer, entries } from './surveyAnswers'
import { keepBegun } from './keepBegun'
import type { Task } from './surveyFindings'

interface BasicData {
  mobileNo: string
  clientAddress: string
  sealNo: string
  waterType?: Option
  meterType?: Option
  factory?: Option
  models?: Option
  remoteMode?: Option
}

const choice = (
  name: 'waterType' | 'meterType' | 'factory' | 'models' | 'remoteMode',
  label: string,
  caption: string,
): Field<BasicData> => ({ kind: 'choice', name, label, options: () => entries(caption) })

/** What the office has wrong about a customer. It is kept at once, whatever becomes of the survey. */
export const basicData = (
  task: Task,
  /** As the survey has it now. */
  surveyLocation: string,
  changed: (now: Partial<Task>) => void,
): Form<BasicData> => ({
  id: `${taskKey('tb_task_pc', task)} basic data`,
  values: {
    mobileNo: text(task.mobileNo),
    clientAddress: text(task.clientAddress),
    sealNo: text(task.sealNo),
    waterType: answer('用水类别', task.waterType),
    meterType: answer('水表类型', task.meterType),
    factory: answer('厂家', task.factory),
    models: answer('水表型号', task.models),
    remoteMode: answer('传输方式', task.remoteMode),
  },
  fields: [
    { kind: 'line', label: '户号', text: () => text(task.clientId) },
    { kind: 'phone', name: 'mobileNo', label: '用户手机号', placeholder: '请输入用户手机号' },
    {
      kind: 'longText',
      name: 'clientAddress',
      label: '用水地址',
      placeholder: '请输入用水地址',
    },
    { kind: 'text', name: 'sealNo', label: '铅封号', placeholder: '请输入铅封号' },
    choice('waterType', '用水性质：', '用水类别'),
    choice('meterType', '水表类型', '水表类型'),
    choice('factory', '水表厂家', '厂家'),
    choice('models', '水表型号', '水表型号'),
    choice('remoteMode', '传输方式', '传输方式'),
  ],
  actions: [
    {
      text: '确定修改',
      async run(data) {
        const now = { ...codes(data), surveyLocation }
        await keepBegun(task, now)
        changed(now)
        return '修改成功'
      },
    },
  ],
})
