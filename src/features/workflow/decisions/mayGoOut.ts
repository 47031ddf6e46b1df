import type { BillKey, Decision, FlowEntry } from '@/api/bills'
import { text } from '@/common/stored'
import type { SentDecision } from './ledger'
import { isDone, showsOther, standingAt, visitsTo } from './standing'

// What a decision's maker hears where its step is over without it.
export const HANDLED = '该单据已被处理'
export const EARLIER_COUNTS = `${HANDLED}，以您上次提交的内容为准`
export const NOT_TAKEN = `${HANDLED}，您的处理未被采用`
export const isHandled = (reason: string) => reason.includes('已被处理')

/** A decision that is to go out, and what its phone knows. */
export interface Attempt {
  bill: BillKey
  now: SentDecision
  /** The maker's last one about the bill, if that was for the same step. */
  before?: SentDecision
  /** The maker's name, as the engine's flow record has it. */
  name: string
  /** It went out before and has waited since: he has seen nothing that happened to the bill meanwhile. */
  isAgain?: boolean
  /** The bill may well have moved on since he was shown it. */
  mayHaveMoved?: boolean
}

const isBy = (name: string, entry: FlowEntry) => isDone(entry) && !!name && entry.dealname === name

/**
 * The one place that lets a decision go out. Where it may not, this gives the words of `ending`.
 *
 * The engine looks at no step: it decides the one at which the bill stands. But a decision belongs to one visit of the bill
 * to its step. So it goes out unless the engine says that the bill stands elsewhere, has been elsewhere since, or has this
 * decision already. While nobody answers it waits: this rejects. A first one about the engine's own bill never waits: its
 * page may have been open for long, but doubt keeps nobody from his work.
 *
 * What has to be with the engine before, photos and households, is asked for by whoever sends.
 */
export async function mayGoOut(attempt: Attempt): Promise<true | string> {
  const { bill, now, before, name, isAgain, mayHaveMoved } = attempt
  const isFirst = !isAgain && !before
  if (isFirst && !mayHaveMoved) return (await showsOther(now.stepname, bill)) ? NOT_TAKEN : true
  // What has waited may be older than a return, of which only the record tells.
  const needsRecord = !!isAgain && !!before?.visit
  const { hasLeft, flow } = await standingAt(now.stepname, bill, needsRecord)
  const visits = visitsTo(now.stepname, flow).length
  now.visit = (isAgain && before?.visit) || visits
  if (isFirst) return hasLeft ? NOT_TAKEN : true
  // Once a bill is done for good, the engine may go on showing its last step.
  const last = flow.at(-1)
  const isDoneForGood = last?.stepname === now.stepname && isBy(name, last)
  const isOver = hasLeft || visits > now.visit || isDoneForGood
  return isOver ? ending(attempt, flow) : true
}

/** Whose decision has ended the visit, in words for the maker; '' if it was the very one that was to go out. */
export function ending(
  { now, before, name, isAgain }: Attempt,
  flow: readonly FlowEntry[],
): string {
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
