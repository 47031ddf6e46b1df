import { ref } from 'vue'
import type { BillFilter, BillRow } from '@/api/billLists'
import { oneAtATime } from '@/common/oneAtATime'
import { Problem } from '@/common/problemText'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { places } from '@/engines/outbox'
import { completeDictionary } from '@/features/dictionary'
import { Refused } from '@/http/failure'
import { alert } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { isStillWith } from '@/store/user'
import { noteSent, upToDate } from '../decisions/justSent'
import { showsOther } from '../decisions/standing'
import {
  contents,
  forgotten,
  listing,
  reopenedBill,
  ours,
  unsentBill,
  withoutBill,
} from './billRows'
import { contentsOf, findBill, listBills, type BillMarks } from './engineBills'

const { running, alone } = oneAtATime<{ text: string; place?: number; total?: number }>()

/** The download of bills that runs, whichever page began it. */
export const runningMirror = running

/** Where the engine has bills of the user, by their numbers: nowhere if one isn't his any more. */
type Whereabouts = ReadonlyMap<string, BillRow | undefined>

/** A refused decision is void once its bill has moved on. */
async function voidDecisions(now: Whereabouts, userno: string) {
  const sql = `select billno, coalesce(title, '') title, coalesce(processid, '') processid,
      coalesce(stepname, '') stepname
    from tb_sys_data where userno = ? and finished is not 1 and ${unsentBill}`
  type Refused = Record<'billno' | 'title' | 'processid' | 'stepname', string>
  const refused = await selectSql<Refused>(sql, 'smartphone', [userno])
  const moved = await Promise.all(
    refused.map(async ({ stepname, ...bill }) => {
      if (!now.has(bill.billno)) return false
      const { 处理编号, 当前节点 } = now.get(bill.billno) ?? {}
      // It may have come back to its step, under a new number.
      if (当前节点 === stepname) return false
      if (text(处理编号) !== bill.processid) return true
      // The list may call the step otherwise than the bill itself does, from which the decision has its name.
      return showsOther(stepname, bill)
    }),
  )
  return refused.filter((_, at) => moved[at])
}

/** The phone's bills stand where the engine has them, in its order if that is known. */
async function follow(now: Whereabouts, userno: string, isInOrder = false): Promise<void> {
  const moved = await voidDecisions(now, userno)
  await together([
    ...moved.flatMap(({ billno }) => reopenedBill(billno, userno)),
    ...[...now].flatMap(([billno, bill], place) =>
      bill ? listing(bill, isInOrder ? place : null, userno) : forgotten(billno, userno),
    ),
  ])
  const content = moved.map(({ title }) => title).join('、')
  if (content) void alert({ title: '单据已流转，您未通过的处理已作废', content })
}

const inLine = places(4)
const PATIENCE = 3

/** Asks one thing after the other, and gives up after a few without an answer: the network is gone then. */
function asLongAsAnswered() {
  let silences = 0
  return <R>(ask: () => Promise<R>): Promise<R | undefined> =>
    inLine(async () => {
      if (silences >= PATIENCE) return undefined
      try {
        const answer = await ask()
        silences = 0
        return answer
      } catch (error) {
        if (!(error instanceof Refused)) silences++
        console.debug('bill', error)
        return undefined
      }
    })
}

/**
 * A bill that the engine's list lacks may only have moved to another page of it while the pages came. So each such bill
 * is looked for by itself, and stays as it is if nobody answers.
 */
async function findOthers(listed: ReadonlyMap<string, BillRow>, userno: string) {
  const sql = `select billno, workno, cardno from tb_sys_data where userno = ? and finished is not 1
    and billno not in (select value from json_each(?))`
  const values = [userno, JSON.stringify([...listed.keys()])]
  const others = await selectSql<BillMarks & { billno: string }>(sql, 'smartphone', values)
  const answered = asLongAsAnswered()
  const answers = await Promise.all(
    others.map(({ billno, ...marks }) =>
      answered(async () => [billno, await findBill(billno, marks)] as const),
    ),
  )
  return answers.filter((answer) => !!answer)
}

/** Where the bills stand that the filter finds, and those of the phone that should be among them. */
async function whereabouts(filter: BillFilter, userno: string) {
  const { bills, total, problem } = await listBills(filter)
  const missing = total - bills.size
  const isWhole = !Object.keys(filter).length && !problem && !missing
  const others = isWhole ? await findOthers(bills, userno) : []
  return { now: new Map([...bills, ...others]), missing, problem, isWhole }
}

/** Brings the contents of these bills, but no more of them once their user has left the phone. */
async function bringAll(
  bills: readonly BillRow[],
  userno: string,
  reached: (place: number, total: number) => void,
): Promise<void> {
  const answered = asLongAsAnswered()
  let arrived = 0
  async function bring(bill: BillRow): Promise<void> {
    if (!isStillWith(userno)) return
    await together(contents(bill, userno, await contentsOf(bill)))
  }
  reached(arrived, bills.length)
  await Promise.all(
    bills.map((bill) => answered(() => bring(bill)).then(() => reached(++arrived, bills.length))),
  )
}

const bringBills = (filter: BillFilter, onlyNew: boolean): Promise<void> =>
  alone({ text: '正在下载待办' }, async (reached) => {
    void completeDictionary() // their forms choose from it
    const userno = storedText('userno')
    const isOver = () => !isStillWith(userno)
    const ask = () => whereabouts(filter, userno)
    const { now, missing, problem, isWhole } = await upToDate(ask)
    if (isOver()) return
    await follow(now, userno, true)
    if (isWhole) await together(withoutBill(userno))

    const wanted = await toBring(userno, onlyNew)
    const due = [...now].flatMap(([billno, bill]) => (bill && wanted.has(billno) ? bill : []))
    await bringAll(due, userno, (place, total) => reached({ text: '正在下载待办', place, total }))
    if (isOver()) return
    const lacking = missing + (await billsWithoutContents()).size
    if (lacking) throw new Problem(`${lacking}个待办未下载到手机，请刷新重试`)
    if (problem) throw new Problem('待办未全部下载到手机，请刷新重试')
  })

let last = { userno: '', isWhole: false, over: Promise.resolve() }

/** Brings the user's bills onto the phone, whole: all that the filter finds, or only what the phone lacks. */
export async function downloadBills(
  filter: BillFilter = {},
  { onlyNew = false } = {},
): Promise<void> {
  const userno = storedText('userno')
  let lacksOnlyNew = onlyNew
  while (running.value) {
    const { userno: whose, isWhole, over } = last
    await over
    // A colleague's brings nobody else his bills. His own has brought all but what has come since it began.
    lacksOnlyNew ||= whose === userno && isWhole
  }
  const isWhole = !lacksOnlyNew && !Object.keys(filter).length
  last = { userno, isWhole, over: bringBills(filter, lacksOnlyNew) }
  await last.over
}

/** What a list lacks that has just been opened. Who works without a network on purpose isn't told of it. */
export async function bringNew(): Promise<void> {
  if (networkType() === 'none' && (await hasToDos())) return
  await downloadBills({}, { onlyNew: true })
}

/** Counts the bills that were brought by themselves, so that a list on the screen shows them. */
export const renewed = ref(0)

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
  const found = await findBill(billno, marks ?? (await marksOf(billno)))
  if (!isStillWith(userno)) return false
  await follow(new Map([[billno, found]]), userno)
  if (found) await together(contents(found, userno, await contentsOf(found)))
  renewed.value++
  return !!found
}

/** Follows the engine once it has moved a bill without a decision: given it to others, or back to the user. */
export async function followMoved(billno: string, moving: Promise<unknown>): Promise<void> {
  const userno = storedText('userno')
  await moving
  noteSent(billno)
  // It isn't brought to a colleague: with one bill on the phone his own would pass for downloaded.
  if (thisArea.isShowAgency && isStillWith(userno)) void renewBill(billno).catch(console.debug)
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
