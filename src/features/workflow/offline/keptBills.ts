import type { BillRow } from '@/api/billLists'
import { storedText } from '@/platform/storage'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { is } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import {
  fromTable,
  type Answer,
  type Ask,
  type CardLine,
  type CardTag,
  type List,
  type ListRow,
} from '@/engines/lists'
import { workflowEdition } from '../edition'
import { handOver } from '../handOver'
import { billCard, type BillLines } from '../lists/billCard'
import { billFields, rightsAt } from '../lists/toDoBills'
import { billsWithoutContents, downloadBills, hasToDos, listedBill } from './mirror'

export type KeptRow = ListRow<'tb_sys_data'>

const lines: BillLines = {
  节点: '当前节点',
  ...(workflowEdition.namesFlow && { 流程名称: '流程名称' }),
  [workflowEdition.owner]: '主体名称',
  [workflowEdition.workno]: '工作单号',
  单据编号: '单据编号',
}

/** Looks for new bills at the engine, too. */
const online = {
  name: 'online',
  label: '在线查询',
  options: () => [{ text: '是', value: '1' }],
} as const

const lacksContents: CardTag = { text: '未下载', kind: 'warn' }
const refusalOf = ({ refusal }: KeptRow): CardLine[] =>
  refusal ? [{ label: '未通过：', value: refusal, red: true }] : []

/** Pages that follow find the whole row, and the bill at its step. */
export async function handOverRow(billno: unknown): Promise<boolean> {
  const sql = 'select * from tb_sys_data where billno = ? and userno = ?'
  const values = [billno, storedText('userno')]
  const [row] = await selectSql<TableRow<'tb_sys_data'>>(sql, 'smartphone', values)
  if (!row) return false
  handOver({ numdata: 2, billDateda: text(row.paramdata), billDate: row, billDateCopy: row })
  return true
}

/** Those that wait to be sent. They open to be read. */
export function unsentBills(): List<KeptRow> {
  const { load, card, before } = keptBills()
  return {
    async load(ask) {
      const answer = await load({ ...ask, tab: 1, searched: undefined })
      return { ...answer, says: answer.rows?.length ? '' : '没有待上传的待办' }
    },
    card,
    before,
    opens: ({ billno, processid, flowcode }) => ({
      page: '/pages/data/dataDetail',
      query: { key: 1, billno, processid, flowcode, showd: 2 },
    }),
  }
}

/** The signed-in user's bills on the phone: those to do, and those that wait to be sent. */
export function keptBills(): List<KeptRow, keyof typeof billFields | 'online'> {
  const own = (finished: 0 | 1) => ({
    rows: { sql: `userno = ? and finished is ${finished}`, values: [storedText('userno')] },
  })
  const table = fromTable({
    table: 'tb_sys_data',
    columns: [
      ...(['billno', 'workno', 'cardno', 'processid', 'title', 'address', 'stepname'] as const),
      ...(['sysdate', 'flowcode', 'cardname', 'flowname', 'billstatus'] as const),
      ...(['finished', 'refusal'] as const),
    ],
    tabs: [own(0), own(1)],
    order: () => 'place, rowid',
    finds: {
      hh: (number) => is('cardno', number),
      workno: (number) => is('workno', number),
      flowcode: (code) => is('flowcode', code),
    },
  })
  let lacking = new Set<unknown>()
  /** The engine is asked once for a search, however often its rows are read. */
  let asked: object | undefined

  return {
    ...table,
    tabs: ['待办', '未上传'],
    size: 30,
    search: { fields: [...Object.values(billFields), online] },
    async load(ask) {
      const { online, ...filter } = ask.searched ?? {}
      if (online && ask.searched !== asked) {
        asked = ask.searched
        await downloadBills(filter)
      }
      lacking = await billsWithoutContents()
      // What was found stands among all the others.
      return table.load(online ? { ...ask, searched: undefined } : ask)
    },
    card: (row) => ({
      ...billCard(listedBill(row), lines),
      tags: lacking.has(row.billno) ? [lacksContents] : [],
      result: row.refusal ? refusalOf(row) : undefined,
    }),
    before: ({ billno }) => handOverRow(billno),
    opens(row) {
      const { billno, processid, flowcode, workno } = row
      const showd = lacking.has(billno) ? 1 : 2
      return {
        page: '/pages/data/dataDetail',
        query: {
          key: 1,
          billno,
          processid,
          flowcode,
          workno,
          showd,
          ...rightsAt(text(row.stepname)),
        },
      }
    },
  }
}

/** The bills to do, for a list that is made for the engine's rows. */
export async function keptToDos(ask: Ask<keyof typeof billFields>): Promise<Answer<BillRow>> {
  if (!(await hasToDos())) await downloadBills()
  const { rows = [], ended } = await keptBills().load({ ...ask, tab: 0 })
  return { rows: rows.map(listedBill), ended }
}
