import { getBusFinishBillist, getBusMonitorBillist, type BillRow } from '@/api/billLists'
import { getApplyList, type Application } from '@/api/billForms'
import { text } from '@/common/stored'
import { IconFileText } from '@tabler/icons-vue'
import { answerOf, NO_DATA, type List } from '@/engines/lists'
import { workflowEdition } from '../edition'
import { billQuery, openedBill } from '../handOver'
import { billCard, type BillLines } from './billCard'
import { billFields } from './toDoBills'

export const taskTypes = {
  name: 'nodetype',
  label: '任务类型',
  placeholder: '请选择任务类型',
  options: () => [
    { text: '施工', value: '2' },
    { text: '审批', value: '1' },
    { text: '派单', value: '3' },
  ],
} as const

const { hh, cardname, address, workno } = billFields

/** The detail page shows such a bill without deciding about it. */
const readOnly = (bill: BillRow, query: { key: 1 | 2; butShow?: 0 }) => ({
  page: '/pages/data/dataDetail',
  query: { ...billQuery(bill), ...query },
  hands: openedBill(bill),
})

const finishedLines: BillLines = {
  ...(workflowEdition.namesSource && { 工程名称: '主体名称' }),
  当前步骤: '当前步骤',
  户号: '户号',
  户名: '主体名称',
  提交人: '提交人',
  工作单号: '工作单号',
}

/** What the user has handled: the newest, as many as the engine gives at once. */
export const finishedBills: List<BillRow, 'hh' | 'cardname' | 'address' | 'nodetype'> = {
  size: 40,
  loads: 'opened',
  search: { fields: [hh, cardname, address, taskTypes], findsMore: true },
  async load({ searched }) {
    const part = { page: 1, pagenum: searched ? 50 : 40 }
    return { ...answerOf(await getBusFinishBillist(searched, part)), ended: true }
  },
  card: (bill) => ({ ...billCard(bill, finishedLines), badge: undefined }),
  opens: (bill) => readOnly(bill, { key: 1, butShow: 0 }),
}

const progressLines: BillLines = { 节点: '当前节点', 户号: '户号', 户名: '主体名称' }

const EVERY = 9_999_999

/** How far the bills are in which the user takes part. */
export const billProgress: List<
  BillRow,
  'hh' | 'cardname' | 'address' | 'workno' | 'since' | 'until'
> = {
  size: 20,
  grows: 20,
  loads: 'opened',
  search: {
    fields: [
      ...[hh, address, { ...cardname, label: '主体名称' }, workno],
      { name: 'since', label: '受理时间', kind: 'date' },
      { name: 'until', label: '至', kind: 'date' },
    ],
  },
  async load({ searched = {}, page, size }) {
    const { since = '', until = '', ...filter } = searched
    const isDated = Boolean(since || until)
    // The engine knows no search by time, so all are asked for.
    const part = { page, pagenum: isDated ? EVERY : size }
    const answer = answerOf(await getBusMonitorBillist(filter, part))
    if (!isDated) return answer
    const day = (bill: BillRow) => text(bill.受理时间).slice(0, 10)
    const rows = answer.rows.filter((bill) => day(bill) >= since && (!until || day(bill) <= until))
    return { rows, ended: true }
  },
  card: (bill) => billCard(bill, progressLines),
  opens: (bill) => readOnly(bill, { key: 2 }),
}

/** For whom the user has applied to pay another price. */
export const priceChanges: List<Application> = {
  loads: 'opened',
  load: async () => answerOf(await getApplyList('Applicationwater'), NO_DATA),
  card: (application) => ({
    icon: IconFileText,
    name: text(application.主体名称),
    lines: [
      { label: '地址：', value: text(application.地址), wide: true },
      { label: '户号：', value: text(application.户号) },
      { label: '表身号：', value: text(application.表身号) },
    ],
  }),
}
