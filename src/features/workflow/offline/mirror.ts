import { getSelfUserTask, type BillFilter, type BillRow } from '@/api/billLists'
import { getTaskDetail } from '@/api/bills'
import { getProjectList, type HouseholdRecord } from '@/api/households'
import { oneAtATime } from '@/common/oneAtATime'
import { Problem } from '@/common/problemText'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import { toDoBill } from '@/common/sqllite_utils/workflowRows'
import { number, text } from '@/common/stored'
import { answerOf } from '@/engines/lists'
import { places } from '@/engines/outbox'
import { Refused } from '@/http/failure'
import { storedText } from '@/platform/storage'
import { householdRow } from './households'

const { running, alone } = oneAtATime<{ text: string; place?: number; total?: number }>()

/** The download of bills that runs, whichever page began it. */
export const runningDownload = running

/** In SQL: the phone alone has what was done with the row. Never NULL. */
export const unsentBill = `(finished is 1 or coalesce(uparams, '') <> '')`
export const unsentHousehold = '(finished is 1 and isupload is not 1)'

const captions = Object.entries({
  ...toDoBill,
  flowname: '流程名称',
  starttime: '受理时间',
  billstatus: '单据状态',
} as const)

/** A bill of the phone as the engine lists it. */
export const listedBill = (row: object): BillRow =>
  Object.fromEntries(captions.map(([column, caption]) => [caption, Object(row)[column]]))

const ours = 'billno = ? and userno = ?'
const assigned = (row: object) =>
  Object.keys(row)
    .map((column) => `${column} = ?`)
    .join()

/** What the list tells of a bill. At another step it holds something else, which has yet to come. */
function listing(bill: BillRow, place: number, userno: string): Change[] {
  const row = Object.fromEntries(captions.map(([column, caption]) => [column, text(bill[caption])]))
  const key = [row.billno, userno]
  return [
    {
      sql: `insert into tb_sys_data (billno, userno, finished, isupload) select ?, ?, 0, 0
        where not exists (select 1 from tb_sys_data where ${ours})`,
      values: [...key, ...key],
    },
    {
      sql: `update tb_sys_data set ${assigned(row)}, place = ?,
        paramdata = case when processid = ? and stepname = ? then paramdata end
        where ${ours} and not ${unsentBill}`,
      values: [...Object.values(row), place, row.processid, row.stepname, ...key],
    },
  ]
}

/** All that a bill holds takes the place of what the phone had, but for work that only the phone has. */
function contents(
  billno: string,
  userno: string,
  steps: object[],
  households: readonly HouseholdRecord[],
): Change[] {
  const clients = households.map(({ 客户编号 }) => text(客户编号))
  return [
    {
      sql: `update tb_sys_data set paramdata = ? where ${ours} and not ${unsentBill}`,
      values: [JSON.stringify(steps), billno, userno],
    },
    {
      // Listed again means rejected: what is built then is photographed anew.
      sql: `delete from pht_record_billno where ${ours} and cardno in (select clientno
        from tb_data_list where ${ours} and finished is 1 and isupload is 1
          and clientno in (select value from json_each(?)))`,
      values: [billno, userno, billno, userno, JSON.stringify(clients)],
    },
    {
      sql: `delete from tb_data_list where ${ours} and not ${unsentHousehold}
        and (finished is not 1 or clientno in (select value from json_each(?)))`,
      values: [billno, userno, JSON.stringify(clients)],
    },
    ...households.map((household, at) => {
      const row = { ...householdRow(household), billno, userno, finished: 0, isupload: 0 }
      const columns = Object.keys(row)
      return {
        sql: `insert into tb_data_list (${columns.join()}) select ${columns.map(() => '?').join()}
          where not exists (select 1 from tb_data_list where ${ours} and clientno = ?)`,
        values: [...Object.values(row), billno, userno, clients[at]],
      }
    }),
  ]
}

const HOUSEHOLDS = 100

async function householdsOf(bill: BillRow): Promise<HouseholdRecord[]> {
  const isBuilt = text(bill.流程类型) === '2' && ['0', '2'].includes(text(bill.节点类型))
  const households: HouseholdRecord[] = []
  const key = { billno: text(bill.单据编号), processid: text(bill.处理编号) }
  for (let page = 1, total = Number(isBuilt); households.length < total; page++) {
    const reply = await getProjectList(key, 1, { page, pagenum: HOUSEHOLDS })
    const { rows } = answerOf(reply)
    if (!rows.length) break
    households.push(...rows)
    total = number(reply.totalcount)
  }
  return households
}

/** What the engine doesn't list any more leaves the phone, unless something of it waits to be sent. */
const forgetOthers = (listed: readonly string[], userno: string): Change[] => [
  {
    sql: `delete from tb_sys_data where userno = ? and not ${unsentBill}
      and billno not in (select value from json_each(?))
      and billno not in (select billno from tb_data_list where userno = ? and ${unsentHousehold})
      and billno not in (select billno from pht_record_billno where userno = ? and isupload is not '1')`,
    values: [userno, JSON.stringify(listed), userno, userno],
  },
  ...[
    `tb_data_list where finished is not 1`,
    // A household that was sent may still be corrected, with its photos.
    `pht_record_billno where isupload is '1' and not exists (select 1 from tb_data_list household
      where household.billno = pht_record_billno.billno
        and household.userno = pht_record_billno.userno)`,
  ].map((rows) => ({
    sql: `delete from ${rows} and userno = ?
        and billno not in (select billno from tb_sys_data where userno = ?)`,
    values: [userno, userno],
  })),
]

const PAGE = 30
/** After so many silences one after the other, the rest would only wait for a network that is gone. */
const PATIENCE = 3
const inLine = places(4)

/** Brings the user's bills onto the phone, whole: all that the filter finds, or only what the phone lacks. */
export const downloadBills = (filter: BillFilter = {}, { onlyNew = false } = {}): Promise<void> =>
  alone({ text: '正在下载待办' }, async (reached) => {
    const userno = storedText('userno')
    const listed = new Set<string>()
    let arrived = 0
    let silences = 0

    async function bring(bill: BillRow): Promise<void> {
      if (silences >= PATIENCE || storedText('userno') !== userno) return
      const billno = text(bill.单据编号)
      try {
        const [steps, households] = await Promise.all([
          getTaskDetail({ billno, processid: text(bill.处理编号) }),
          householdsOf(bill),
        ])
        silences = 0
        await together(contents(billno, userno, steps, households))
      } catch (error) {
        if (!(error instanceof Refused)) silences++
        console.debug('bill', billno, error)
      }
    }

    for (let page = 1, goesOn = true; goesOn; page++) {
      const reply = await getSelfUserTask(filter, { page, pagenum: PAGE })
      const { rows } = answerOf(reply)
      if (storedText('userno') !== userno) return
      const before = listed.size
      await together(rows.flatMap((bill, at) => listing(bill, before + at, userno)))
      for (const bill of rows) listed.add(text(bill.单据编号))
      const wanted = await toBring(userno, onlyNew)
      const total = Math.max(number(reply.totalcount), listed.size)
      await Promise.all(
        rows.map((bill) =>
          inLine(async () => {
            if (wanted.has(text(bill.单据编号))) await bring(bill)
            reached({ text: '正在下载待办', place: ++arrived, total })
          }),
        ),
      )
      // An engine that doesn't know pages gives the same bills again.
      goesOn = rows.length === PAGE && listed.size > before
      const isWhole = !goesOn && listed.size === total && !Object.keys(filter).length
      if (isWhole) await together(forgetOthers([...listed], userno))
    }
    const lacking = (await billsWithoutContents()).size
    if (lacking) throw new Problem(`${lacking}个待办未下载到手机，请刷新重试`)
  })

/** Those whose contents are to be fetched: not what has unsent work. */
async function toBring(userno: string, onlyNew: boolean): Promise<Set<string>> {
  const lacks = onlyNew ? 'and paramdata is null' : ''
  const sql = `select billno from tb_sys_data where userno = ? and not ${unsentBill} ${lacks}`
  const rows = await selectSql<{ billno: string }>(sql, 'smartphone', [userno])
  return new Set(rows.map(({ billno }) => billno))
}

export async function hasToDos(): Promise<boolean> {
  const sql = 'select 1 from tb_sys_data where userno = ? and finished is 0 limit 1'
  return (await selectSql(sql, 'smartphone', [storedText('userno')])).length > 0
}

/** The user's bills that can't be worked on without a network yet. */
export const billsWithoutContents = () => toBring(storedText('userno'), true)
