import { ref } from 'vue'
import { getSelfUserTask, type BillFilter, type BillRow } from '@/api/billLists'
import { getDealProcessInfo, getTaskDetail } from '@/api/bills'
import { getProjectList, type HouseholdRecord } from '@/api/households'
import { completeDictionary } from '@/common/dictionary/complete'
import { oneAtATime } from '@/common/oneAtATime'
import { Problem } from '@/common/problemText'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { number, text } from '@/common/stored'
import { answerOf } from '@/engines/lists'
import { places } from '@/engines/outbox'
import { Refused } from '@/http/failure'
import { alert } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { contents, forgetOthers, listing, reopenedBill, ours, unsentBill } from './billRows'

const { running, alone } = oneAtATime<{ text: string; place?: number; total?: number }>()

/** The download of bills that runs, whichever page began it. */
export const runningMirror = running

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

async function bringContents(bill: BillRow, userno: string): Promise<void> {
  const billno = text(bill.单据编号)
  const [steps, households, flow] = await Promise.all([
    getTaskDetail({ billno, processid: text(bill.处理编号) }),
    householdsOf(bill),
    getDealProcessInfo(billno).catch(() => undefined),
  ])
  await together(contents(billno, userno, { steps, households, flow }))
}

type Listed = ReadonlyMap<string, BillRow>

/** A refused decision is void once its bill has moved on. Gives the bills that are the user's at another step. */
async function dropVoidDecisions(listed: Listed, userno: string, only = ''): Promise<BillRow[]> {
  const sql = `select billno, title, processid, stepname from tb_sys_data
    where userno = ? and finished is not 1 and ${unsentBill} and ? in ('', billno)`
  const refused = await selectSql<Record<string, unknown>>(sql, 'smartphone', [userno, only])
  const moved = refused.filter(({ billno, processid, stepname }) => {
    const { 处理编号, 当前节点 } = listed.get(text(billno)) ?? {}
    return text(处理编号) !== text(processid) || text(当前节点) !== text(stepname)
  })
  if (!moved.length) return []
  const bills = moved.flatMap(({ billno }) => listed.get(text(billno)) ?? [])
  await together([
    ...moved.flatMap(({ billno }) => reopenedBill(text(billno), userno)),
    ...bills.flatMap((bill) => listing(bill, null, userno)),
  ])
  const content = moved.map(({ title }) => text(title)).join('、')
  void alert({ title: '单据已流转，您未通过的处理已作废', content })
  return bills
}

const PAGE = 30

interface Page {
  rows: readonly BillRow[]
  /** How many there are on all pages. */
  total: number
  /** Why no more pages come. */
  problem?: unknown
}

const isWhole = (filter: BillFilter) => !Object.keys(filter).length

/** The user's bills at the engine. */
async function* pagesOf(filter: BillFilter): AsyncGenerator<Page> {
  const searched = isWhole(filter) ? undefined : filter
  const seen = new Set<string>()
  let total = 0
  for (let page = 1, before = -1; seen.size > before; page++) {
    before = seen.size
    try {
      const reply = await getSelfUserTask(searched, { page, pagenum: PAGE })
      const { rows } = answerOf(reply)
      for (const bill of rows) seen.add(text(bill.单据编号))
      const told = number(reply.totalcount)
      total = Math.max(told, seen.size)
      yield { rows, total }
      if (told ? seen.size >= told : rows.length < PAGE) return
    } catch (problem) {
      return yield { rows: [], total, problem }
    }
  }
}

/** After so many silences one after the other, the rest would only wait for a network that is gone. */
const PATIENCE = 3
const inLine = places(4)

let last = { userno: '', over: Promise.resolve() }

/** Brings the user's bills onto the phone, whole: all that the filter finds, or only what the phone lacks. */
export async function downloadBills(
  filter: BillFilter = {},
  { onlyNew = false } = {},
): Promise<void> {
  const userno = storedText('userno')
  while (running.value) {
    const { userno: whose, over } = last
    await over
    // A colleague's ends once he has gone, and brings nobody else his bills.
    if (whose === userno) return
  }
  last = { userno, over: bringBills(filter, onlyNew) }
  await last.over
}

const bringBills = (filter: BillFilter, onlyNew: boolean): Promise<void> =>
  alone({ text: '正在下载待办' }, async (reached) => {
    void completeDictionary() // their forms choose from it
    const userno = storedText('userno')
    const isOver = () => storedText('userno') !== userno
    const listed = new Map<string, BillRow>()
    let total = 0
    let arrived = 0
    let silences = 0
    let isBroken = false

    async function bring(bill: BillRow): Promise<void> {
      if (silences >= PATIENCE || isOver()) return
      try {
        await bringContents(bill, userno)
        silences = 0
      } catch (error) {
        if (!(error instanceof Refused)) silences++
        console.debug('bill', bill.单据编号, error)
      }
    }

    for await (const part of pagesOf(filter)) {
      if (part.problem && !listed.size) throw part.problem
      if (isOver()) return
      isBroken = !!part.problem
      total = part.total
      const before = listed.size
      await together(part.rows.flatMap((bill, at) => listing(bill, before + at, userno)))
      for (const bill of part.rows) listed.set(text(bill.单据编号), bill)
      const wanted = await toBring(userno, onlyNew)
      await Promise.all(
        part.rows.map((bill) =>
          inLine(async () => {
            if (wanted.has(text(bill.单据编号))) await bring(bill)
            reached({ text: '正在下载待办', place: ++arrived, total })
          }),
        ),
      )
    }
    if (isOver()) return
    const missing = total - listed.size
    if (!isBroken && !missing && isWhole(filter)) {
      const moved = await dropVoidDecisions(listed, userno)
      await together(forgetOthers([...listed.keys()], userno))
      await Promise.all(moved.map((bill) => inLine(() => bring(bill))))
    }
    const lacking = missing + (await billsWithoutContents()).size
    if (lacking) throw new Problem(`${lacking}个待办未下载到手机，请刷新重试`)
    if (isBroken) throw new Problem('待办未全部下载到手机，请刷新重试')
  })

/** Counts the bills that were brought by themselves, so that a list on the screen shows them. */
export const renewed = ref(0)

/** What the engine finds a bill by: it knows no search for its number. */
export type BillMarks = Partial<Record<'workno' | 'cardno', string | null>>

async function marksOf(billno: string): Promise<BillMarks> {
  const sql = `select workno, cardno from tb_sys_data where ${ours}`
  return (await selectSql<BillMarks>(sql, 'smartphone', [billno, storedText('userno')]))[0] ?? {}
}

/**
 * Brings one bill anew, at whichever step it stands now. False when it isn't the user's any more: then it leaves the
 * phone, but for what waits to be sent.
 */
export async function renewBill(billno: string, marks?: BillMarks): Promise<boolean> {
  const userno = storedText('userno')
  const { workno, cardno } = marks ?? (await marksOf(billno))
  const filter = workno ? { workno } : cardno ? { hh: cardno } : {}
  let found: BillRow | undefined
  for await (const { rows, problem } of pagesOf(filter)) {
    if (problem) throw problem
    found = rows.find(({ 单据编号 }) => text(单据编号) === billno)
    if (found) break
  }
  if (storedText('userno') !== userno) return false
  await dropVoidDecisions(new Map(found ? [[billno, found]] : []), userno, billno)
  if (found) {
    await together(listing(found, null, userno))
    await bringContents(found, userno)
  } else {
    const sql = `delete from tb_sys_data where ${ours} and finished is not 1`
    await together([{ sql, values: [billno, userno] }])
  }
  renewed.value++
  return !!found
}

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
