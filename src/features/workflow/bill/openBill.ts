import {
  getTaskDetail,
  stepsFrom,
  type BillColumn,
  type BillKey,
  type BillStep,
  type FlowEntry,
} from '@/api/bills'
import { atMost } from '@/common/atMost'
import { NothingOpened, Problem } from '@/common/problemText'
import { listFrom, text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { confirm, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { whatEnded } from '../decisions/deal'
import { HANDLED } from '../decisions/mayGoOut'
import { handedOver, handOverLatest } from '../handOver'
import { sendFormer } from '../offline/keepAndSend'
import { keptDecision, type KeptDecision } from '../offline/keptBill'
import { LIST } from '../offline/sendAll'

/** What the pages of a bill are opened with. */
export type BillQuery = Partial<
  Record<
    | 'billno'
    | 'processid'
    | 'flowcode'
    | 'workno'
    /** "1": the bill comes from the engine; else from the copy that the list has handed over. */
    | 'showd'
    /** "1": the user works on the bill, else he looks at it. */
    | 'key'
    /** "1": he may decide; "0": he sees who has it. */
    | 'butShow'
    /** "3": he has to claim it first. */
    | 'taskCoupon'
    | 'adress'
    | 'currentstep'
    | 'bustype'
    /** The step that the page below shows. */
    | 'stepname'
    /** The tile of the work orders' list, and the kind of the order's step. */
    | 'statusName'
    | 'processType',
    string
  >
>

export interface OpenBill extends BillKey {
  query: BillQuery
  title: string
  /** Whom it is about; its title where the list knew nobody. */
  owner: string
  step: BillStep
  /** What was decided on this phone, if the engine hasn't got it. */
  kept?: KeptDecision
}

function stepsOnPhone(): BillStep[] {
  try {
    return stepsFrom(handedOver('billDateda'))
  } catch {
    return []
  }
}

/** Who did what with a bill that is read from the phone. */
export function flowOnPhone({ billno, showd }: BillQuery): readonly FlowEntry[] {
  const kept = showd === '1' ? undefined : handedOver('billDateCopy')
  return kept && text(kept.billno) === billno ? listFrom(kept.flow) : []
}

export const noBill = () => new NothingOpened('请先从列表选择单据')
export const emptyBill = () => new NothingOpened('单据内容为空，请返回列表刷新')

/** What names the bill; a page that was opened without one has nothing to send. */
export function billKey({ billno, processid = '' }: BillQuery): BillKey {
  if (!billno) throw noBill()
  return { billno, processid }
}

/** The bill as the list had it from which it was opened. */
export function listedRow({ billno }: BillKey): Record<string, unknown> {
  const row = (handedOver('billRow') ?? {}) as Record<string, unknown>
  return text(row.单据编号 ?? row.billno) === billno ? row : {}
}

/** What that tells of it. */
function listed(bill: BillKey) {
  const row = listedRow(bill)
  return {
    title: text(row.标题 ?? row.title) || undefined,
    owner: text(row.业主名称 ?? row.主体名称 ?? row.cardname) || undefined,
  }
}

const handOverStep = handOverLatest('subDataList')

async function stepOf(key: BillKey, { showd }: BillQuery): Promise<BillStep> {
  // On the phone a bill may have moved on since the list showed it, and its contents may have yet to come.
  const onPhone = showd === '1' ? [] : stepsOnPhone()
  const [step] = onPhone.length ? onPhone : await getTaskDetail(key)
  if (!step) throw emptyBill()
  return step
}

/** The bill at its step, which the pages that follow find in storage. */
export async function openBill(query: BillQuery): Promise<OpenBill> {
  const key = billKey(query)
  const step = await handOverStep(stepOf(key, query))
  const kept = thisArea.isShowAgency ? await keptDecision(key.billno, step.stepname) : undefined
  const { title = step.stepname, owner = title } = listed(key)
  return { ...key, query, title, owner, step, kept }
}

/** Names a bill to its forms: while one is being sent, none opens. */
export const aboutBill = ({ billno = '' }: BillQuery): string => `bill ${billno}`

/** What waits on the phone from an earlier step goes out first. While it can't, its user is led there, and this rejects. */
async function demandFormerSent(bill: OpenBill, returned: () => Promise<void>): Promise<void> {
  const waits = await sendFormer(bill)
  if (!waits) return
  const content = `“${waits}”的处理尚未上传，上传后才能继续`
  await returned()
  if (await confirm({ title: bill.title, content, confirmText: '查看' }))
    await navigation.open(LIST, { unsent: 1 })
  throw new Problem(content)
}

/** After so many ms the form opens without the check: what it sends is checked again. */
const PATIENCE = 5000

/**
 * The bill for a form that opens over a list or a page about it. Where the step that stood there is over by now, the
 * user hears so once he sees the form's page, and `leave` takes him back to the list.
 */
export async function openAtStep(
  query: BillQuery,
  returned: () => Promise<void>,
  leave: () => unknown,
): Promise<OpenBill | undefined> {
  const { billno = '', processid = '', stepname, currentstep } = query
  const ended = await atMost(PATIENCE, whatEnded({ billno, processid }, stepname ?? currentstep))
  const bill = ended ? undefined : await openBill(query)
  if (bill && (!stepname || bill.step.stepname === stepname)) {
    // Only the engine shows a step that comes after what waits on the phone.
    if (thisArea.isShowAgency && query.showd === '1') await demandFormerSent(bill, returned)
    return bill
  }
  await returned()
  toast(ended || HANDLED)
  await leave()
}

const value = ({ columnValue, defaultvalue }: BillColumn) => text(columnValue) || text(defaultvalue)

/** What a column with this caption holds. */
export const captioned = ({ step }: OpenBill, caption: string): string => {
  const column = step.data.find(({ columnname }) => columnname === caption)
  return column ? value(column) : ''
}

/** Every column that holds something, by its code. */
export const columnValues = (columns: readonly BillColumn[]): Record<string, string> =>
  Object.fromEntries(
    columns.map((column) => [column.columncode, value(column)]).filter(([, held]) => held),
  )
