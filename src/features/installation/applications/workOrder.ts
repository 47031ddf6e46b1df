import { getOqDynamicdDictionary } from '@/api/billForms'
import type { BillRow } from '@/api/billLists'
import { dealDelayedData, type DelayOfOrder } from '@/api/specialApplications'
import { text } from '@/common/stored'
import type { Action, Form } from '@/engines/forms'
import type { ReadOnlyField } from '@/engines/records'
import { billFiles, billKey, billLines, openBill } from '@/features/workflow'
import { prompt } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { decideOnce } from './decideOnce'

/** A work order with the delay that was asked for, as the list of orders has it. */
type DelayedOrder = BillRow & DelayOfOrder

export interface OrderContents {
  lines: ReadOnlyField<unknown, 'showPlace' | 'showPoint'>[]
  files: ReturnType<typeof billFiles>
}

export interface OpenWorkOrder extends Pick<OrderContents, 'lines'> {
  /** What only the engine can tell; nothing that the decision needs. */
  contents(): Promise<OrderContents>
  form: Form<{ verifyinfo: string }>
}

function orderIn(json: string): DelayedOrder {
  try {
    return Object(JSON.parse(json))
  } catch {
    return {}
  }
}

const decide = (
  order: DelayedOrder,
  button: string,
  result: string,
  state: '0' | '1',
): Action<{ verifyinfo: string }> => ({
  text: button,
  before: [
    async (values) => {
      const remark = await prompt({
        title: `审批：${result}`,
        value: values.verifyinfo,
        placeholder: '备注',
        confirmText: '确认',
      })
      values.verifyinfo = remark ?? values.verifyinfo
      return remark !== undefined
    },
  ],
  run: ({ verifyinfo }) =>
    decideOnce(dealDelayedData, {
      delayedid: text(order.延时编号),
      billno: text(order.单据编号),
      verifiertype: text(order.业务类型),
      advantime: text(order.新到场时限),
      newtime: text(order.新完成时限),
      processid: text(order.处理编号),
      verifyinfo,
      state,
    }),
  after: () => navigation.back(2),
})

/** What the list tells of a work order, and the decision about its delay while that is open. */
export function openWorkOrder({
  obj = '',
  status,
}: {
  obj?: string
  status?: string
}): OpenWorkOrder {
  const order = orderIn(obj)
  const key = billKey({ billno: text(order.单据编号), processid: text(order.处理编号) })
  const told = Object.entries(order).map(([label, value]) => ({ label, shows: () => text(value) }))
  return {
    lines: told,
    async contents() {
      const columns = (await openBill({ ...key, showd: '1' })).step.data
      const kinds = columns
        .filter(({ columntype }) => columntype === 'select')
        .map(({ datarule }) => text(datarule))
      // Without their names codes stay empty; all else can be read.
      const entries = await getOqDynamicdDictionary(kinds).catch(() => [])
      return { lines: billLines(columns, entries), files: billFiles(columns) }
    },
    form: {
      id: `delay of ${key.billno} ${text(order.延时编号)}`,
      values: { verifyinfo: '' },
      fields: [],
      actions:
        status === 'yqwsp'
          ? [decide(order, '不同意', '不通过', '0'), decide(order, '同意', '通过', '1')]
          : [],
    },
  }
}
