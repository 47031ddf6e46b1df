import { getSelfUserTask, type BillRow } from '@/api/billLists'
import { afterNone } from '@/common/dictionary'
import { text } from '@/common/stored'
import { answerOf, type List, type SearchField } from '@/engines/lists'
import { isOffLists, listsAreNew } from '../decisions/justSent'
import { workflowEdition } from '../edition'
import { billQuery, openedBill } from '../handOver'
import { billCard, type BillLines } from './billCard'
import { ownFlows } from './flows'

const { owner, workno, namesFlow, namesSource } = workflowEdition

const toDoLines: BillLines = {
  节点: '当前节点',
  ...(namesFlow && { 流程名称: '流程名称' }),
  ...(namesSource && { 反应来源: '反应来源' }),
  [owner]: '主体名称',
  [workno]: '工作单号',
  受理时间: '受理时间',
}

export const billFields = {
  hh: { name: 'hh', label: '户号', kind: 'number' },
  cardname: { name: 'cardname', label: owner },
  address: { name: 'address', label: '地址' },
  workno: { name: 'workno', label: workno },
  flowcode: {
    name: 'flowcode',
    label: '流程查询',
    options: () => afterNone('全部', ownFlows()),
  },
} as const satisfies Record<string, SearchField>

/** What the detail page lets the user do at a step: 3 is only to read, and to claim. */
export const rightsAt = (step: string) => ({
  butShow: step.includes('非绿色') ? 3 : 1,
  taskCoupon: step.includes('任务领取') ? 3 : 1,
})

/** Whoever decides about it only claims the bill. */
export const isToClaim = (step: string): boolean => rightsAt(step).taskCoupon === 3

const number = (bill: BillRow) => Number(bill.单据编号)

/** The bills that wait for the signed-in user. */
export const toDoBills: List<BillRow, keyof typeof billFields> = {
  size: 30,
  grows: 20,
  search: { fields: Object.values(billFields) },
  async load({ searched, page, size }) {
    const answer = answerOf(await getSelfUserTask(searched, { page, pagenum: size }))
    listsAreNew()
    // What was found begins with the newest.
    const rows = [...answer.rows].sort((one, other) => number(other) - number(one))
    return searched ? { ...answer, rows } : answer
  },
  isGone: (bill) => isOffLists(bill.单据编号),
  card: (bill) => billCard(bill, toDoLines),
  opens: (bill) => ({
    page: '/pages/data/dataDetail',
    query: {
      key: 1,
      ...billQuery(bill),
      workno: bill.工作单号,
      ...rightsAt(text(bill.当前节点)),
      adress: bill.地址,
      currentstep: bill.当前节点,
    },
    hands: openedBill(bill),
  }),
}
