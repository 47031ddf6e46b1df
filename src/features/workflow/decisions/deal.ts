import {
  dealBill,
  getDealProcessInfo,
  getTaskDetail,
  type Decision,
  type FlowEntry,
} from '@/api/bills'
import { problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import { demandSender, sender } from '@/engines/outbox'
import { isUnanswered } from '@/http/attempt'
import { isWordless, Refused, RequestFailed } from '@/http/failure'
import { networkType } from '@/platform/network'
import { storage, storedText } from '@/platform/storage'
import { noteSent } from './justSent'

/** A decision as it went out, and the step for which it was made. */
interface Made {
  stepname: string
  decision: string
  /** The bill has left that step, if not by this decision. Of one without an answer nobody knows. */
  over?: true
}

const KEY = 'sentDecisions'
/** Steps that are over still stand on pages that were open before: on no more than these. */
const OPEN_PAGES = 20

/** Each user's last decision about a bill, by both. */
const sent = () => storage.get<Record<string, Made>>(KEY) ?? {}

function note(bill: string, made?: Made): void {
  const others = Object.entries(sent()).filter(([each]) => each !== bill)
  const noted: [string, Made][] = made ? [...others, [bill, made]] : others
  const old = noted.filter(([, { over }]) => over).slice(0, -OPEN_PAGES)
  storage.remember(KEY, Object.fromEntries(noted.filter((each) => !old.includes(each))))
}

export const HANDLED = '该单据已被处理'
export const EARLIER_COUNTS = `${HANDLED}，以您上次提交的内容为准`
/** The bill has moved on without this decision. */
export const isHandled = (reason: string) => reason.includes('已被处理')

/** Who did what with a bill, as the engine knows it. An empty record tells nothing, and is no answer either. */
async function flowOf(billno: string): Promise<FlowEntry[]> {
  const flow = await getDealProcessInfo(billno).catch((error: unknown) => {
    if (error instanceof Refused) return error.reply.data
    throw error
  })
  if (Array.isArray(flow) && flow.length) return flow
  throw new RequestFailed({ errMsg: 'no flow record', data: flow })
}

const isAt = (flow: readonly FlowEntry[], step: string) =>
  flow.some(({ stepname, statusname }) => stepname === step && statusname === '未完成')

/** Whether the bill has left a step, if the record tells where it stands and calls its steps as the bill does. */
function hasLeft(flow: readonly FlowEntry[], step: string): boolean | undefined {
  const isTold =
    flow.some(({ stepname }) => stepname === step) &&
    flow.some(({ statusname }) => statusname === '未完成')
  return isTold ? !isAt(flow, step) : undefined
}

/**
 * The same for the step of the phone's copy. Where the record doesn't tell, the bill itself does, from which the copy
 * came: so a decision waits only while there is no answer at all.
 */
async function hasLeftCopy({ billno, processid }: Decision, step: string): Promise<boolean> {
  const told = hasLeft(await flowOf(billno).catch(() => []), step)
  if (told !== undefined) return told
  try {
    const steps = await getTaskDetail({ billno, processid })
    return steps.length > 0 && !steps.some(({ stepname }) => stepname === step)
  } catch (error) {
    if (isUnanswered(error)) throw error
    return false
  }
}

/** Who was done with a step when the bill was there last. Some steps need several. */
function doneAt(flow: readonly FlowEntry[], step: string): FlowEntry[] {
  const end = flow.findLastIndex(({ stepname }) => stepname === step)
  const before = flow.slice(0, end + 1).findLastIndex(({ stepname }) => stepname !== step)
  return flow.slice(before + 1, end + 1).filter(({ statusname }) => statusname === '已完成')
}

/** The decision that the engine has from the user of this name for the step of this one, if it has any. */
function ownAt(
  flow: readonly FlowEntry[],
  name: string,
  now: Made,
  before?: Made,
): Made | undefined {
  const own = doneAt(flow, now.stepname).findLast(({ dealname }) => dealname && dealname === name)
  if (!own) return undefined
  if (before?.stepname === now.stepname) return before
  const decision = JSON.parse(now.decision) as Decision
  const isSame = text(own.dealresult) === text(decision.dealresult)
  return isSame && text(own.dealremark) === text(decision.dealremark) ? now : undefined
}

/** Who decides about a bill. While the engine answers, a colleague may take the phone. */
const makerOf = (billno: string) => ({
  key: `${storedText('userno')} ${billno}`,
  name: storedText('username'),
  login: sender(),
})

interface Circumstances {
  /** It went out before. */
  isAgain?: boolean
  /** It was made on the phone's copy of the bill, which may be some hours old. */
  isOnCopy?: boolean
}

async function dealAlone(
  { key, name, login }: ReturnType<typeof makerOf>,
  decision: Decision,
  stepname: string,
  { isAgain, isOnCopy }: Circumstances,
): Promise<string> {
  const { billno } = decision
  const now = { stepname, decision: JSON.stringify(decision) }
  const before = sent()[key]
  const lost = before?.over ? undefined : before

  /** The bill has left the step: by this decision, an earlier one of the user, or somebody else's. */
  function settle(made?: Made, refusal = new Refused({ data: { msg: HANDLED } })) {
    note(key, { ...(made ?? now), over: true })
    noteSent(billno)
    if (!made) throw refusal
    return made.decision === now.decision ? '' : EARLIER_COUNTS
  }

  if (isAgain || lost || before?.stepname === stepname) {
    const flow = await flowOf(billno)
    if (!isAt(flow, stepname)) return settle(ownAt(flow, name, now, before))
  } else if (isOnCopy && (await hasLeftCopy(decision, stepname))) return settle()
  demandSender(login)
  if (networkType() !== 'none') note(key, now)
  try {
    await dealBill(decision)
  } catch (error) {
    // Only a clear no tells that the engine hasn't got it.
    if (!(error instanceof Refused) || isWordless(error)) throw error
    note(key)
    if (!isHandled(problemText(error))) throw error
    // It may have this one all the same: a browser, too, sends a request again when its line breaks, and where several
    // have to decide, the bill still waits for the others.
    const flow = await flowOf(billno).catch(() => [])
    return settle(ownAt(flow, name, now, lost), error)
  }
  return settle(now)
}

const underWay = new Map<string, Promise<unknown>>()

/**
 * Gives a decision to the engine, which looks at no step: it decides the one at which the bill stands. So where the bill
 * may have moved on, the flow record is asked first. Gives words for the user where an earlier decision of his counts;
 * rejects where the bill has moved on without him.
 */
export async function deal(
  decision: Decision,
  stepname: string,
  how: Circumstances = {},
): Promise<string> {
  const maker = makerOf(decision.billno)
  const { key } = maker
  while (underWay.has(key)) await underWay.get(key)
  const dealing = dealAlone(maker, decision, stepname, how).finally(() => underWay.delete(key))
  underWay.set(
    key,
    dealing.catch(() => {}),
  )
  return dealing
}

/** What has ended the step of the user's last decision about a bill; nothing where it may stand there still. */
export async function whatEnded(billno: string, stepname?: string): Promise<string | undefined> {
  const { key, name } = makerOf(billno)
  const before = sent()[key]
  if (!before || before.stepname !== stepname) return undefined
  const flow = await flowOf(billno).catch(() => undefined)
  if (!flow || isAt(flow, stepname)) return undefined
  note(key, { ...before, over: true })
  return ownAt(flow, name, before, before) ? '上次的提交已成功' : HANDLED
}
