import {
  getBusFinishBillist,
  getSelfUserTask,
  getSelfUserTaskCount,
  getTaskCountForOq,
  getTaskInfoForOq,
  type BillRow,
  type BillRows,
} from '@/api/billLists'
import { number } from '@/common/stored'
import { answerOf, type List, type Opening } from '@/engines/lists'
import { accepted } from '@/http/mis'
import { billCard, type BillLines } from './billCard'
import { billQuery, openedBill } from '../handOver'
import { taskTypes } from './otherBills'
import { billFields } from './toDoBills'

export const webLines: BillLines = {
  节点: '当前节点',
  户名: '主体名称',
  工程编号: '工作单号',
  单据编号: '单据编号',
}
const { hh, cardname, address, workno } = billFields

export const openForm = (bill: BillRow, also: object = {}): Opening => ({
  page: '/pages/webfolder/dealFormH5',
  query: {
    ...also,
    ...billQuery(bill),
    key: 1,
    workno: bill.工作单号,
    currentstep: bill.当前节点,
    butShow: 1,
    bustype: 1,
  },
  hands: openedBill(bill),
})

export const TO_DO = 0
const DONE = 1
/** Whoever finds nothing though he didn't search may lack the right to see it. */
const rowsOf = (reply: BillRows, searched: object | undefined) =>
  answerOf(reply, searched || reply.data ? undefined : '暂无权限')

/** What the user has handled. */
export const doneBills = {
  async load(searched?: Parameters<typeof getBusFinishBillist>[0]) {
    const reply = await getBusFinishBillist(searched, { page: 1, pagenum: 40 })
    return { ...rowsOf(reply, searched), ended: true }
  },
  card: (bill: BillRow) => ({ ...billCard(bill, webLines), badge: undefined }),
  opens: (bill: BillRow): Opening => ({
    page: '/pages/webfolder/detailsH5',
    query: { ...billQuery(bill), key: 2, butShow: 0 },
    hands: openedBill(bill),
  }),
}

export type WebField = 'hh' | 'cardname' | 'address' | 'workno' | 'nodetype'

/** The web edition's two tabs: what waits for the user, and what he has handled. */
export const webBills = {
  tabs: ['今日待办', '已完成'],
  size: 20,
  grows: 20,
  search: {
    fields: [hh, cardname, address, { ...workno, tab: TO_DO }, { ...taskTypes, tab: DONE }],
    endsWithTab: true,
  },
  async load({ tab, searched, page, size }) {
    if (tab === DONE) return doneBills.load(searched)
    return rowsOf(await getSelfUserTask(searched, { page, pagenum: size }), searched)
  },
  async counts() {
    const [waiting, done] = await Promise.all([accepted(getSelfUserTaskCount()), doneBills.load()])
    return [number(waiting.data?.totalcount), done.rows.length]
  },
  card: (bill, tab) => (tab === DONE ? doneBills.card(bill) : billCard(bill, webLines)),
  opens: (bill, tab) => (tab === DONE ? doneBills.opens(bill) : openForm(bill)),
} satisfies List<BillRow, WebField>

/** The states of work orders, by the code that the engine has for them. */
const states = {
  dbwl: '个人待办',
  acl: '个人已办',
  rxybj: '个人已完结',
  ysywc: '部门已完成',
  yswwc: '部门未完成',
  yqwsp: '待审批',
  yqysp: '已审批',
}
const codes = Object.keys(states) as (keyof typeof states)[]
const approvals = ['yqwsp', 'yqysp']

export const webWorkOrders: List<BillRow, 'hh' | 'cardname' | 'address' | 'bsh' | 'workno'> = {
  tabs: Object.values(states),
  size: 20,
  more: 'next',
  search: { fields: [hh, cardname, address, { name: 'bsh', label: '表身号' }, workno] },
  async load({ tab, searched = {}, page, size }) {
    const part = { page, pagenum: size }
    const answer = answerOf(await getTaskInfoForOq(searched, part, codes[tab]), '')
    // This engine may send a part that isn't full before the last one.
    return { ...answer, ended: !answer.rows.length }
  },
  async counts() {
    const { data = {} } = await accepted(getTaskCountForOq())
    return codes.map((code) => number(data[code]))
  },
  card: (bill) => billCard(bill, webLines),
  opens(bill, tab) {
    const status = codes[tab]
    return approvals.includes(status)
      ? { page: '/pages/webfolder/workOrder', query: { obj: JSON.stringify(bill), status } }
      : openForm(bill, { statusName: status, processType: bill.当前节点 })
  },
}
