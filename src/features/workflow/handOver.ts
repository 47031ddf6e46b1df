import type { BillRow } from '@/api/billLists'
import type { BillStep } from '@/api/bills'
import type { HouseholdRecord } from '@/api/households'
import type { billKeys } from '@/common/openedTasks'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { storage } from '@/platform/storage'

type KeptBill = Partial<TableRow<'tb_sys_data'>>

/** Somebody who may take a bill next. */
export interface Assignee {
  name: string
  /** His number as JSON text. */
  value: string
}

/**
 * What a page leaves for the next one, by its key in storage. Other parts of the app and earlier versions of it
 * know these keys, and a reload finds them again.
 */
export interface HandedOver {
  /** The open bill or household. */
  billDate: BillRow | KeptBill | HouseholdRecord
  /** The open bill, also while one of its households is. */
  billRow: BillRow | KeptBill
  /** How the members of `billDate` are named: 1 by captions, 2 by the phone's columns. */
  numdata: 1 | 2
  /** The steps of a bill that is read from the phone, as JSON text. */
  billDateda: string
  /** The phone's row of the bill that is being handled. */
  billDateCopy: KeptBill
  /** The step that the open bill is at. */
  subDataList: BillStep
  /** Who may take the bill at its next step. */
  assignee: Assignee[]
  /** The opened application for a delay, a pause or the like. */
  applyData: Record<string, unknown>
  /** The opened process records, by kind. */
  surveyInfor: Record<string, unknown>
  approval: Record<string, unknown>
  checkMsgItem: Record<string, unknown>
  constructionMsgItem: Record<string, unknown>
  construtionCompanyItem: Record<string, unknown>
}

/** Names a bill of the engine to the page that opens it. */
export const billQuery = (bill: BillRow) => ({
  billno: bill.单据编号,
  processid: bill.处理编号,
  flowcode: bill.流程编码,
  showd: 1,
})

/** What a list leaves for the pages of the bill that is opened. */
export const openedBill = (bill: BillRow) =>
  ({ numdata: 1, billDate: bill, billRow: bill }) satisfies Partial<HandedOver>

/** Leaves values for the next page. Only under `billKeys`, which are emptied for the next user. */
export function handOver(values: Partial<Pick<HandedOver, (typeof billKeys)[number]>>): void {
  for (const [key, value] of Object.entries(values)) storage.set(key, value)
}

/**
 * The same for what is still asked for. An answer that comes after a later question is that of a bill which the user
 * has left, and must not take the place of the open one's.
 */
export function handOverLatest<Key extends keyof HandedOver>(key: Key) {
  let turn = 0
  return async (asked: Promise<HandedOver[Key]>): Promise<HandedOver[Key]> => {
    const mine = ++turn
    const answer = await asked
    if (mine === turn) storage.set(key, answer)
    return answer
  }
}

export const handedOver = <Key extends keyof HandedOver>(key: Key): HandedOver[Key] | undefined =>
  storage.get(key) || undefined

/** So that the next page begins without it. */
export const forgetHandedOver = (...keys: (keyof HandedOver)[]): void =>
  keys.forEach(storage.remove)
