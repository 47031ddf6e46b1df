import { findBills, type BillRow } from '@/api/billLists'
import { answerOf, NOTHING_FOUND, type List } from '@/engines/lists'
import { billCard, billQuery, openedBill, ownFlows, stepsOf } from '@/features/workflow'
import { installationEdition } from '../edition'

const flows = [
  { name: 'flowcode', label: '流程名称', placeholder: '请选择流程', options: ownFlows },
  {
    name: 'stepname',
    label: '流程节点',
    placeholder: '请选择流程节点',
    hangsOn: 'flowcode',
    options: ({ flowcode }: { flowcode?: string }) =>
      flowcode
        ? stepsOf(flowcode).map((step) => ({ text: step, value: step }))
        : [{ text: '请先选择流程', value: '' }],
  },
] as const

type Name = 'workno' | 'cardname' | 'cardno' | 'address' | (typeof flows)[number]['name']

/** Any bill, to see how far it is. */
export const billSearch: List<BillRow, Name> = {
  size: 20,
  grows: 20,
  loads: 'searched',
  search: {
    button: '查询',
    fields: [
      { name: 'workno', label: '工程编号' },
      { name: 'cardname', label: '主体名称' },
      { name: 'cardno', label: '户号' },
      { name: 'address', label: '地址' },
      ...(installationEdition.searchesFlows ? flows : []),
    ],
  },
  load: async ({ searched = {}, page, size }) =>
    answerOf(await findBills(searched, { page, pagenum: size }), NOTHING_FOUND),
  card: (bill) => billCard(bill, { 当前步骤: '当前步骤', 户名: '主体名称', 工程编号: '工程编号' }),
  opens: (bill) => ({
    page: '/pages/data/dataDetail',
    query: { key: 1, ...billQuery(bill), butShow: 0 },
    hands: openedBill(bill),
  }),
}
