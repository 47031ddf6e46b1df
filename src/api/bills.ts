import { listFrom, text, type StoredValue } from '@/common/stored'
import { accepted, bySuccess, byText, postWorkflow, type MisReply } from '@/http/mis'
import { storedText } from '@/platform/storage'

export interface BillFile {
  fileid: string
  filename: string
}

/** A field that the engine defines for a step. */
export interface BillColumn {
  columncode: string
  columnname: string
  columntype: string
  /** Where its options come from. */
  datarule?: string | null
  /** "1": it can only be read. */
  isrd?: string | null
  /** "0": it is shown. */
  ishidden?: string | null
  /** "1": it must be filled in. */
  isblank?: string | null
  defaultvalue?: string | null
  columnValue?: string | null
  /** The name of what is chosen in a list that hangs on another column. */
  cascadeColumnValue?: string | null
  /** Those of a file column; a photo column has groups of them. */
  fileData?:
    readonly (BillFile | { name?: string; data?: readonly BillFile[] | '' | null })[] | '' | null
}

/** A column of a bill that doesn't exist yet. */
export type NewBillColumn = Omit<BillColumn, 'columnValue'> & {
  /** The engine spells it so here. */
  columnvalue?: string | null
  /** Its own options, name by code. */
  data?: Record<string, string> | '' | null
}

/** What a bill is at now. */
export interface BillStep {
  stepname: string
  stepid: string
  /** "12" is an approval, "3" a dispatch, all else is work. */
  nodetype: string
  bustype: string
  data: BillColumn[]
}

/** Who did what with a bill, or has to. */
export interface FlowEntry {
  stepname: string
  /** 已完成 or 未完成. */
  statusname: string
  dealname?: string | null
  endtime?: string | null
  dealremark?: string | null
  dealresult?: string | null
}

export interface Handler {
  工号: StoredValue
  用户名: string
  部门名称?: string | null
}

/** One of those who have a bill now. */
export interface Holder {
  姓名: string
}

/** Names a bill at its step. */
export interface BillKey {
  billno: string
  processid: string
}

const user = () => ({ userno: storedText('userno'), ltdno: storedText('ltdno') })

/** Engines tell marks as numbers or as texts, and a list without columns as "". */
export const columnsFrom = <Column extends BillColumn | NewBillColumn>(data: unknown): Column[] =>
  listFrom<Column>(data).map((column) => ({
    ...column,
    isrd: text(column.isrd),
    ishidden: text(column.ishidden),
    isblank: text(column.isblank),
  }))

export const stepsFrom = (data: unknown): BillStep[] =>
  listFrom<BillStep>(data).map((step) => ({
    ...step,
    nodetype: text(step.nodetype),
    data: columnsFrom(step.data),
  }))

/** All that the phone keeps of a bill, its step at element 0. */
export async function getTaskDetail({ billno, processid }: BillKey): Promise<BillStep[]> {
  const body = { ltdno: storedText('ltdno'), billno, processid }
  return stepsFrom((await accepted(postWorkflow('getTaskDetail', body))).data)
}

/** All that happened to a bill, in order. Pages differ in what they name beside its number. */
export async function getDealProcessInfo(
  billno: string,
  also: { billstatus?: 0; ltdno?: string; processid?: string } = {},
): Promise<FlowEntry[]> {
  const request = postWorkflow<FlowEntry[]>('getDealProcessInfo', { billno, ...also })
  return (await accepted(bySuccess(request))).data || []
}

/** Who may take a bill at a step. `stepid` is the step's own, or the bill's `processid` for a later one. */
export async function getNextAppuserByStepName(step: {
  flowcode: string
  stepname: string
  stepid: string
  billno?: string
  userno?: string
}): Promise<Handler[]> {
  const body = { ltdno: storedText('ltdno'), ...step }
  return (await accepted(postWorkflow<Handler[]>('getNextAppuserByStepName', body))).data || []
}

/** Who has the bill now, by name. */
export async function getQueryDealUserList(bill: BillKey & { deptno?: string }): Promise<string[]> {
  const request = postWorkflow<Holder[]>('getQueryDealUserList', { ...user(), ...bill })
  return ((await accepted(request)).data || []).map(({ 姓名 }) => 姓名)
}

/** Whether the bill's process has work on households. */
export async function getAPPForm({ processid }: BillKey): Promise<boolean> {
  const request = postWorkflow<unknown>('getAPPForm', { processid, ltdno: storedText('ltdno') })
  const { success, data } = await request
  return String(success) === 'true' && !!data && (data as { length?: number }).length !== 0
}

export type BudgetReply = MisReply & { fee?: StoredValue }

export async function getBudgetFee({ billno }: BillKey): Promise<StoredValue> {
  const request = postWorkflow('getBudgetFee', { billNo: billno })
  return (await accepted(bySuccess(request as Promise<BudgetReply>))).fee
}

interface Step {
  stepname: string
}

/** To which steps a bill may return. */
export async function getBackProcessStep({ billno, processid }: BillKey): Promise<Step[]> {
  const request = postWorkflow<Step[]>('getBackProcessStep', { ...user(), billno, processid })
  return (await accepted(request)).data || []
}

/** To which steps a bill may be forwarded. */
export async function getProcessListByBillno({ billno, processid }: BillKey): Promise<Step[]> {
  const body = { ltdno: storedText('ltdno'), billno, processid }
  return (await accepted(postWorkflow<Step[]>('getProcessListByBillno', body))).data || []
}

/** What the user decides about a bill, with the values of its columns under their codes. */
export type Decision = Record<string, unknown> & BillKey

/** A second one would decide the bill's next step. */
export const dealBill = (decision: Decision) =>
  accepted(postWorkflow('dealBill', { data: JSON.stringify(decision) }))

/** Gives the step that the bill is at to others. */
export function saveDealUser(
  { processid }: Pick<BillKey, 'processid'>,
  flowcode: string,
  usernos: string,
) {
  const change = { usernos, processid, flowcode, dealresult: '转派' }
  return accepted(byText(postWorkflow('saveDealUser', { data: JSON.stringify(change) })))
}

/** Takes the user's last decision back. */
export const undoProcesses = (billno: string) =>
  accepted(bySuccess(postWorkflow('undoProcesses', { userno: storedText('userno'), billno })))
