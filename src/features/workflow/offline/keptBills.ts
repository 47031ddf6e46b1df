import { storedText } from '@/platform/storage'
import { all, is } from '@/common/sqllite_utils/condition'
import { text } from '@/common/stored'
import {
  fromTable,
  type Ask,
  type CardContent,
  type CardLine,
  type CardTag,
  type List,
  type ListRow,
  type Opening,
} from '@/engines/lists'
import { isOffLists, listsAreNew } from '../decisions/justSent'
import { workflowEdition } from '../edition'
import { billCard, type BillLines } from '../lists/billCard'
import { billFields, rightsAt } from '../lists/toDoBills'
import { listedBill } from './billRows'
import { handOverRow } from './keptBill'
import { billsWithoutContents, downloadBills } from './mirror'
import { allUnsent, waitingList, waitingWork, type Waiting } from './waiting'

export type KeptRow = ListRow<'tb_sys_data'>

const linesInApp: BillLines = {
  节点: '当前节点',
  ...(workflowEdition.namesFlow && { 流程名称: '流程名称' }),
  [workflowEdition.owner]: '主体名称',
  工程编号: '工作单号',
  单据编号: '单据编号',
}

/** Looks for new bills at the engine, too. */
const online = {
  name: 'online',
  label: '在线查询',
  options: () => [{ text: '是', value: '1' }],
} as const

const lacksContents: CardTag = { text: '未下载', kind: 'warn' }
const refusalLines = ({ refusal }: KeptRow): CardLine[] =>
  refusal ? [{ label: '未通过：', value: refusal, red: true }] : []

/** All of the user's work that waits to be sent. */
export const unsentWork: List<Waiting> = {
  ...waitingList,
  async load() {
    const rows = await allUnsent()
    return { rows, ended: true, says: rows.length ? '' : '没有待上传的数据' }
  },
}

const isWaiting = (row: KeptRow | Waiting): row is Waiting => 'kind' in row

/** One that lacks its contents has them asked for. */
export function keptOpening(row: KeptRow, lacks = !row.paramdata): Opening {
  const { billno, processid, flowcode, workno, stepname } = row
  const query = { key: 1, billno, processid, flowcode, workno, showd: lacks ? 1 : 2 }
  return { page: '/pages/data/dataDetail', query: { ...query, ...rightsAt(text(stepname)) } }
}

/** The signed-in user's bills on the phone that he has to work on. */
export function openBills(lines: BillLines) {
  const table = fromTable({
    table: 'tb_sys_data',
    columns: [
      ...(['billno', 'workno', 'cardno', 'processid', 'title', 'address', 'stepname'] as const),
      ...(['sysdate', 'warned', 'billstatus', 'lastresult', 'billlevel'] as const),
      ...(['flowcode', 'cardname', 'flowname', 'refusal'] as const),
    ],
    tabs: [{ rows: all(is('userno', storedText('userno')), 'finished is 0') }],
    order: () => 'place, rowid',
    finds: {
      hh: (number) => is('cardno', number),
      workno: (number) => is('workno', number),
      flowcode: (code) => is('flowcode', code),
    },
  })
  let lacking = new Set<unknown>()
  /** Its contents didn't come yet: the engine has them. */
  const lacks = ({ billno }: KeptRow) => lacking.has(billno)

  return {
    ...table,
    async load(ask: Ask<keyof typeof billFields>) {
      lacking = await billsWithoutContents()
      return table.load(ask)
    },
    isGone: ({ billno }: KeptRow) => isOffLists(billno),
    card(row: KeptRow): CardContent {
      const card = billCard(listedBill(row), lines)
      return {
        ...card,
        tags: [...(card.tags ?? []), ...(lacks(row) ? [lacksContents] : [])],
        result: row.refusal ? refusalLines(row) : undefined,
      }
    },
    before: ({ billno }: KeptRow) => handOverRow(billno),
    lacks,
    opens: (row: KeptRow) => keptOpening(row, lacks(row)),
  }
}

/** The place of that tab. */
export const UNSENT_TAB = 1

/** What the phone keeps for the signed-in user: bills to work on, and all that waits to be sent. */
export function keptBills(): List<KeptRow | Waiting, keyof typeof billFields | 'online'> {
  const bills = openBills(linesInApp)
  /** The engine is asked once for a search, however often its rows are read. */
  let asked: object | undefined

  return {
    tabs: ['待办', '未上传'],
    readsAhead: true,
    size: 30,
    search: { fields: [...Object.values(billFields), online] },
    async load({ page, size, tab, searched }) {
      const { online, ...filter } = searched ?? {}
      if (online && searched !== asked) {
        asked = searched
        await downloadBills(filter)
      }
      // What was found stands among all the others.
      const sought = online ? undefined : searched
      if (tab === UNSENT_TAB) return { rows: await waitingWork(sought), ended: true }
      const answer = await bills.load({ page, size, tab, searched: sought })
      listsAreNew()
      return answer
    },
    async counts() {
      const [open = 0] = (await bills.counts?.([])) ?? []
      return [open, (await waitingWork()).length]
    },
    isGone: (row) => !isWaiting(row) && bills.isGone(row),
    card: (row) => (isWaiting(row) ? waitingList.card(row) : bills.card(row)),
    before: (row) => (isWaiting(row) ? waitingList.before(row) : bills.before(row)),
    opens: (row) => (isWaiting(row) ? waitingList.opens(row) : bills.opens(row)),
  }
}
