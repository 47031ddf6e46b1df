import { getSelfUserTask, type BillFilter, type BillRow } from '@/api/billLists'
import { getDealProcessInfo, getTaskDetail } from '@/api/bills'
import { getProjectList, type HouseholdRecord } from '@/api/households'
import { listFrom, number, text } from '@/common/stored'
import { answerOf } from '@/engines/lists'
import { upToDate } from '../decisions/justSent'
import type { Contents } from './billRows'
import {
  householdKey,
  householdKeys,
  householdRecord,
  membersOf,
  type KeptHousehold,
} from './householdRows'

// What the engine tells of the signed-in user's bills.

const PAGE = 30
const HOUSEHOLDS = 100

export interface Listed {
  /** By their numbers. */
  bills: Map<string, BillRow>
  /** How many there are. */
  total: number
  /** Bills came or went between the pages, and have moved others to a page that was read before. */
  hasShifted: boolean
  /** Why not all of them came. */
  problem?: unknown
}

async function allPages(filter: BillFilter): Promise<Listed> {
  const searched = Object.keys(filter).length ? filter : undefined
  const bills = new Map<string, BillRow>()
  const totals: number[] = []
  const listed = (problem?: unknown): Listed => ({
    bills,
    total: Math.max(totals.at(-1) ?? 0, bills.size),
    hasShifted: new Set(totals).size > 1,
    problem,
  })
  for (let page = 1, before = -1; bills.size > before; page++) {
    before = bills.size
    try {
      const reply = await getSelfUserTask(searched, { page, pagenum: PAGE })
      const { rows } = answerOf(reply)
      for (const bill of rows) bills.set(text(bill.单据编号), bill)
      const told = number(reply.totalcount)
      totals.push(told)
      if (told ? bills.size >= told : rows.length < PAGE) break
    } catch (problem) {
      if (!bills.size) throw problem
      return listed(problem)
    }
  }
  return listed()
}

/** The list is read anew if the total has changed between its pages, but not for ever: some engines never agree. */
const TRIES = 3

export async function listBills(filter: BillFilter, tries = TRIES): Promise<Listed> {
  const listed = await allPages(filter)
  return listed.hasShifted && tries > 1 ? listBills(filter, tries - 1) : listed
}

/** What the engine finds a bill by: it knows no search for its number. */
export type BillMarks = Partial<Record<'workno' | 'cardno', string | null>>

/** One bill, wherever it stands now; nothing when it isn't the user's any more. */
export async function findBill(
  billno: string,
  { workno, cardno }: BillMarks,
): Promise<BillRow | undefined> {
  const filter = workno ? { workno } : cardno ? { hh: cardno } : {}
  const { bills, problem } = await upToDate(() => allPages(filter), billno)
  const found = bills.get(billno)
  if (problem && !found) throw problem
  return found
}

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

/** The household of a row as the engine has it, if it counts it as built. */
export async function builtAtEngine(row: KeptHousehold): Promise<HouseholdRecord | undefined> {
  const bill = { billno: text(row.billno), processid: text(membersOf(row.uparams).processid) }
  const part = { page: 1, pagenum: HOUSEHOLDS }
  const { data } = await getProjectList(bill, '2', part, { hh: text(row.cardno) })
  const key = householdKey(householdRecord(row))
  return listFrom<HouseholdRecord>(data).find((each) => householdKeys(each).includes(key))
}

/** All that a bill holds at its step. */
export function contentsOf(bill: BillRow): Promise<Contents> {
  const billno = text(bill.单据编号)
  const ask = async () => {
    const [steps, households, flow] = await Promise.all([
      getTaskDetail({ billno, processid: text(bill.处理编号) }),
      householdsOf(bill),
      getDealProcessInfo(billno).catch(() => undefined),
    ])
    return { steps, households, flow }
  }
  return upToDate(ask, billno)
}
