import { dealBill, undoProcesses, type BillKey, type Decision } from '@/api/bills'
import { problemText } from '@/common/problemText'
import { demandSender, doubtsOf, sender } from '@/engines/outbox'
import { isWordless, Refused } from '@/http/failure'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { noteSent } from './justSent'
import { lastSent, note, type SentDecision } from './ledger'
import { EARLIER_COUNTS, ending, HANDLED, isHandled, mayGoOut, NOT_TAKEN } from './mayGoOut'
import { flowOf } from './standing'

/** Who decides about a bill. Noted at the beginning, as a colleague may take the phone while the engine answers. */
const makerOf = (billno: string) => ({
  key: `${storedText('userno')} ${billno}`,
  name: storedText('username'),
  login: sender(),
})

interface Circumstances {
  /** It went out before without an answer, and has waited on the phone since. */
  isAgain?: boolean
  /** It was made on the phone's copy of the bill, which may be some hours old. */
  isOnCopy?: boolean
  /** The row in which another one of his about the bill waits since an earlier try, to whose visit this one belongs. */
  beside?: { rowid: number; name: unknown }
}

async function dealAlone(
  { key, name, login }: ReturnType<typeof makerOf>,
  decision: Decision,
  stepname: string,
  { isAgain, isOnCopy, beside }: Circumstances,
  hasWaited: boolean,
): Promise<string> {
  const last = lastSent(key)
  const isLost = !!last && !last.over
  const before = last?.stepname === stepname ? last : undefined
  const now: SentDecision = { stepname, decision: JSON.stringify(decision) }
  const mayHaveMoved = isOnCopy || isLost || hasWaited
  const attempt = { bill: decision, now, before, name, isAgain, mayHaveMoved }

  /** The bill has left the step: by this decision, an earlier one of its maker, or somebody else's. */
  function end(words: string, refusal = new Refused({ data: { msg: HANDLED } })): string {
    note(key, { ...(words === EARLIER_COUNTS ? before! : now), over: words || true })
    noteSent(decision.billno)
    if (words === NOT_TAKEN) throw refusal
    return words
  }

  const goes = await mayGoOut(attempt)
  if (goes !== true) return end(goes)
  demandSender(login)
  const visit = (beside && before?.visit) || now.visit
  if (networkType() !== 'none') {
    note(key, { ...now, visit })
    // What waits counts no more if the engine gets this: it will be asked before that goes out.
    if (beside) doubtsOf('tb_sys_data').raise([beside])
  }
  try {
    await dealBill(decision)
  } catch (error) {
    // Only a clear no tells that the engine hasn't got it.
    if (!(error instanceof Refused) || isWordless(error)) throw error
    note(key, last)
    if (!isHandled(problemText(error))) throw error
    // "Handled already" may mean this very decision: when a line breaks, the browser itself sends a request again. And
    // where several people have to decide, the bill still waits for the others. The flow record tells.
    const flow = await flowOf(decision).catch(() => [])
    return end(ending({ ...attempt, before: isLost ? before : undefined }, flow), error)
  }
  return end('')
}

/** What the signed-in user has to hear of his last decision about a bill; nothing where it was simply taken. */
export function wordsOn(billno: string): string {
  const over = lastSent(makerOf(billno).key)?.over
  return typeof over === 'string' ? over : ''
}

/** The step about which the signed-in user has last decided. */
export const lastStep = (billno: string): string => lastSent(makerOf(billno).key)?.stepname ?? ''

/** The user's last decision about the bill was taken while another one of his still waited: that one doesn't count. */
export function noteOverruled(billno: string): void {
  const { key } = makerOf(billno)
  const last = lastSent(key)
  if (last?.over === true) note(key, { ...last, over: EARLIER_COUNTS })
}

const underWay = new Map<string, Promise<unknown>>()

/**
 * The engine looks at no step: what arrives late it would take for the step to which another request has brought the bill
 * meanwhile. So only one at a time is on its way.
 */
async function inTurn<R>(key: string, work: (hasWaited: boolean) => Promise<R>): Promise<R> {
  const hasWaited = underWay.has(key)
  while (underWay.has(key)) await underWay.get(key)
  const working = work(hasWaited).finally(() => underWay.delete(key))
  underWay.set(
    key,
    working.catch(() => {}),
  )
  return working
}

/**
 * Sends a decision to the engine. If the bill has left the step already, resolves with words for the user where an
 * earlier decision of his has done that, or may have, and rejects where it was somebody else's.
 */
export async function deal(
  decision: Decision,
  stepname: string,
  how: Circumstances = {},
): Promise<string> {
  const maker = makerOf(decision.billno)
  return inTurn(maker.key, (hasWaited) => dealAlone(maker, decision, stepname, how, hasWaited))
}

/** Takes the user's last decision about a bill back. The next one is a first one again. */
export async function undoLast(billno: string): Promise<void> {
  const { key, login } = makerOf(billno)
  await inTurn(key, async () => {
    demandSender(login)
    await undoProcesses(billno)
    note(key)
  })
}

/** What has ended the step of the user's last decision about a bill; nothing where it may stand there still. */
export async function whatEnded(bill: BillKey, stepname?: string): Promise<string | undefined> {
  const { key, name } = makerOf(bill.billno)
  const before = lastSent(key)
  if (!before || before.stepname !== stepname) return undefined
  const words = await mayGoOut({ bill, now: { ...before }, before, name }).catch(() => true)
  if (words === true) return undefined
  note(key, { over: words || true, ...before })
  return words ? HANDLED : '上次的提交已成功'
}
