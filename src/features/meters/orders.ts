import {
  createChangeTableTask,
  createDownMeter,
  getChangeReson,
  type ChangeReason,
} from '@/api/meterChanges'
import { uploadOpenMeterInfo, uploadStopMeterInfo } from '@/api/waterSupply'
import type { ClientInfo } from '@/api/customers'
import { dictionary, optionsOf, workflowDictionary } from '@/common/dictionary'
import { complain } from '@/common/problemText'
import { listFrom, text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { ask, codes, stay, type Field, type Form, type Option } from '@/engines/forms'
import { neededCustomer } from '@/engines/forms/neededCustomer'
import { accepted } from '@/http/mis'
import { storedText } from '@/platform/storage'
import { optionNamed } from './supply/reports'

// Orders for one customer, each for a colleague to carry out.

interface ChangeOrder {
  tableclerk?: Option
  changetabletype?: Option
  changetablereson?: Option
}

async function reasonsFor(type: Option): Promise<Option[]> {
  const { data } = await accepted(getChangeReson(type.value))
  return listFrom<ChangeReason>(data).map(({ name, value }) => ({ text: name, value }))
}

/** The usual reason for a type of change is its first. */
async function presetReason(answers: ChangeOrder): Promise<void> {
  const type = answers.changetabletype
  answers.changetablereson = undefined
  if (!type) return
  const [first] = await reasonsFor(type).catch(() => []) // The opened list asks again and tells.
  if (answers.changetabletype?.value === type.value) answers.changetablereson ??= first
}

export async function changeOrder(clientid?: string): Promise<Form<ChangeOrder> | undefined> {
  const customer = await neededCustomer(clientid)
  if (!customer) return undefined
  return {
    id: 'change order',
    customer,
    values: { tableclerk: undefined, changetabletype: undefined, changetablereson: undefined },
    fields: [
      {
        kind: 'choice',
        name: 'tableclerk',
        label: '换表员：',
        options: () => optionsOf(dictionary.kind('tableclerk')),
      },
      {
        kind: 'choice',
        name: 'changetabletype',
        label: '换表类型：',
        options: () => optionsOf(dictionary.kind('changetabletype')),
        changed: (answers) => void presetReason(answers),
      },
      {
        kind: 'choice',
        name: 'changetablereson',
        label: '换表原因：',
        options: ({ changetabletype }) => (changetabletype ? reasonsFor(changetabletype) : []),
        lacks: ({ changetabletype }) => (changetabletype ? undefined : '请选择换表类型'),
      },
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          { at: 'tableclerk', text: '请分派抄表员' },
          { at: 'changetabletype', text: '请选择换表类型' },
          { at: 'changetablereson', text: '请选择换表原因' },
        ],
        async run(answers) {
          const clientid = text(customer.clientId)
          await accepted(createChangeTableTask({ clientid, ...codes(answers) }))
          return '提交成功'
        },
        after: stay,
      },
    ],
  }
}

/** A type that the server doesn't take is told before the order is sent. */
const checkType = (type?: Option) =>
  accepted(getChangeReson(type?.value ?? '')).catch((error: unknown) => complain(error))

interface DismantleOrder {
  tableClerk?: Option
  downTableType?: Option
}

export async function dismantleOrder(clientid?: string): Promise<Form<DismantleOrder> | undefined> {
  const customer = await neededCustomer(clientid)
  if (!customer) return undefined
  return {
    id: 'dismantle order',
    customer,
    values: { tableClerk: undefined, downTableType: undefined },
    fields: [
      {
        kind: 'choice',
        name: 'tableClerk',
        label: '拆表员：',
        options: () => optionsOf(dictionary.kind('tableclerk')),
      },
      {
        kind: 'choice',
        name: 'downTableType',
        label: '拆表类型：',
        options: () => optionsOf(dictionary.kind('clerktype')),
        changed: ({ downTableType }) => void checkType(downTableType),
      },
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          { at: 'tableClerk', text: '请分派抄表员' },
          { at: 'downTableType', text: '请选择拆表类型' },
        ],
        async run(answers) {
          const clientId = text(customer.clientId)
          await accepted(createDownMeter({ clientId, ...codes(answers) }))
          return '提交成功'
        },
        after: stay,
      },
    ],
  }
}

const listed = (caption: string) => optionsOf(workflowDictionary.caption(caption))

const about = (customer: ClientInfo) =>
  [
    { kind: 'line', label: '表身号：', text: () => text(customer.meterNo) },
    { kind: 'line', label: '口径：', text: () => dictionary.name('caliber', customer.cliber) },
    { kind: 'line', label: '本期行至：', text: () => text(customer.thisTo) },
  ] satisfies Field<object>[]

const colleague = (label: string) =>
  ({
    kind: 'choice',
    name: 'meterReader',
    label,
    options: () => listed('停水员'),
  }) as const
const himself = () => optionNamed(listed('停水员'), storedText('username'))

interface StopOrder {
  meterReader?: Option
  meterBottom: string
  stopReason?: Option
  stopWay?: Option
  stopTime: string
}

export async function stopOrder(clientid?: string): Promise<Form<StopOrder> | undefined> {
  const customer = await neededCustomer(clientid)
  if (!customer) return undefined
  return {
    id: 'stop order',
    customer,
    values: {
      meterReader: himself(),
      meterBottom: text(customer.thisTo),
      stopReason: optionNamed(listed('停水原因'), '欠费停水'),
      stopWay: optionNamed(listed('停水方式'), '关闸门'),
      stopTime: showTimeYMD1(),
    },
    fields: [
      ...about(customer),
      colleague('停水员：'),
      { kind: 'number', name: 'meterBottom', label: '水表底度：' },
      {
        kind: 'choice',
        name: 'stopReason',
        label: '停水原因：',
        options: () => listed('停水原因'),
      },
      { kind: 'choice', name: 'stopWay', label: '停水方式：', options: () => listed('停水方式') },
      { kind: 'date', name: 'stopTime', label: '停水时间：', years: [60, 1] },
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          { at: 'meterReader', text: '请选择停水员' },
          { at: 'stopReason', text: '请选择停水原因' },
          { at: 'stopWay', text: '请选择停水方式' },
          { at: 'stopTime', text: '请选择停水时间' },
          ask(),
        ],
        async run(answers) {
          const { stopTime } = answers
          const order = { cardNo: customer.clientId, stopId: '', timestamp: stopTime }
          const { msg } = await accepted(uploadStopMeterInfo({ ...order, ...codes(answers) }))
          return text(msg)
        },
      },
    ],
  }
}

interface RestoreOrder {
  meterReader?: Option
  openTime: string
}

export async function restoreOrder(clientid?: string): Promise<Form<RestoreOrder> | undefined> {
  const customer = await neededCustomer(clientid)
  if (!customer) return undefined
  return {
    id: 'restore order',
    customer,
    values: {
      meterReader: himself(),
      openTime: showTimeYMD1(),
    },
    fields: [
      ...about(customer),
      colleague('复水员：'),
      { kind: 'date', name: 'openTime', label: '复水时间：', marked: true, years: [60, 1] },
    ],
    actions: [
      {
        text: '提交数据',
        before: [ask()],
        async run(answers) {
          const order = { cardNo: customer.clientId, openId: '', timestamp: answers.openTime }
          const { msg } = await accepted(uploadOpenMeterInfo({ ...order, ...codes(answers) }))
          return text(msg)
        },
      },
    ],
  }
}
