import type { BillKey, Decision, FlowEntry } from '@/api/bills'
import { text } from '@/common/stored'
import type { SentDecision } from './ledger'
import { isDone, standingAt, visitsTo, type Flow } from './standing'

// What a decision's maker hears where its step is over without it.
export const HANDLED = '该单据已被处理'
export const EARLIER_COUNTS = `${HANDLED}，以您上次提交的内容为准`
export const NOT_TAKEN = `${HANDLED}，您的处理未被采用`
export const isHandled = (reason: string) => reason.includes('已被处理')

const isBy = (name: string, entry: FlowEntry) => isDone(entry) && !!name && entry.dealname === name

export interface Circumstances {
  /** It has waited on the phone since it went out: its maker has seen nothing that happened to the bill since. */
  isAgain?: boolean
  /** It was made on the phone's copy of the bill, which may be some hours old. */
  isOnCopy?: boolean
}

interface Attempt extends Circumstances {
  name: string
  bill: BillKey
  now: SentDecision
  /** Its maker's last decision about the bill, if that was for the same step. */
  before?: SentDecision
}

/** What counts for a visit that is over, in words for the maker: none where it is the decision that was to go out. */
export function ending({ name, now, before, isAgain }: Attempt, flow: Flow): string {
  const visits = visitsTo(now.stepname, flow)
  const visit = visits[(now.visit || visits.length) - 1]
  const isUnclear = isAgain || (before && !before.over)
  if (!visit && isUnclear) return HANDLED // nobody tells whose decision it was
  const own = visit?.findLast((entry) => isBy(name, entry))
  if (!own) return NOT_TAKEN
  if (before) return before.decision === now.decision ? '' : EARLIER_COUNTS
  const { dealresult, dealremark } = JSON.parse(now.decision) as Decision
  const isSame = text(own.dealresult) === text(dealresult)
  return isSame && text(own.dealremark) === text(dealremark) ? '' : NOT_TAKEN
}

/**
 * The one place that lets a decision go out; else it gives what counts in its place, in the words of `ending`.
 *
 * The engine looks at no step: it decides the one at which the bill stands. But a decision belongs to one visit of the bill
 * to its step. So it goes out unless the engine says that the bill stands elsewhere, has been elsewhere since, or has this
 * decision already. While nobody answers it waits: this rejects.
 */
export async function mayGoOut(attempt: Attempt): Promise<true | string> {
  const { name, bill, now, before, isAgain, isOnCopy } = attempt
  const mayBeThere = isAgain || !!before
  if (!mayBeThere && !isOnCopy) return true // the engine itself has just shown the bill
  const { hasLeft, flow } = await standingAt(now.stepname, bill, !!before?.visit)
  const visits = visitsTo(now.stepname, flow).length
  now.visit = (isAgain && before?.visit) || visits
  if (!mayBeThere) return hasLeft ? NOT_TAKEN : true
  // Once a bill is done for good, the engine may go on showing its last step.
  const last = flow.at(-1)
  const isDoneForGood = last?.stepname === now.stepname && isBy(name, last)
  const isOver = hasLeft || visits > now.visit || isDoneForGood
  return isOver ? ending(attempt, flow) : true
}
