import { getDealProcessInfo, getTaskDetail, type BillKey, type FlowEntry } from '@/api/bills'
import { atMost } from '@/common/atMost'
import { listFrom } from '@/common/stored'
import { isUnanswered } from '@/http/attempt'

// Where the engine has a bill. Its flow record tells in order who did what with it, or has to.

export const isDone = ({ statusname }: FlowEntry) => statusname === '已完成'

/** Each time that the bill was at a step, with what was done there: some steps need several people. */
export function visitsTo(step: string, flow: readonly FlowEntry[]): FlowEntry[][] {
  const visits: FlowEntry[][] = []
  for (const [at, entry] of flow.entries()) {
    if (entry.stepname !== step) continue
    if (flow[at - 1]?.stepname !== step) visits.push([])
    visits.at(-1)!.push(entry)
  }
  return visits
}

/** The answer as a list. An engine that lacks the request or refuses it has told nothing; only silence rejects. */
async function answerTo<R>(question: Promise<R[]>): Promise<R[]> {
  try {
    return listFrom<R>(await question)
  } catch (error) {
    if (isUnanswered(error)) throw error
    return []
  }
}

export const flowOf = ({ billno }: BillKey): Promise<FlowEntry[]> =>
  answerTo(getDealProcessInfo(billno))

/** Whether a bill that stands at these steps is clearly elsewhere: one without a name may be any. */
export const areOthers = (step: string, steps: readonly { stepname?: string }[]) =>
  !!step && steps.length > 0 && steps.every(({ stepname }) => !!stepname && stepname !== step)

/**
 * Whether the bill has left a step. The flow record tells; where that is empty or names its steps otherwise, the bill
 * itself. If the engine shows neither, the bill counts as still there. Rejects while nobody answers, and for who
 * `needsRecord` also while only that is silent, unless the bill is clearly elsewhere: the record may be silent for good.
 */
export async function standingAt(
  step: string,
  bill: BillKey,
  needsRecord: boolean,
): Promise<{ hasLeft: boolean; flow: FlowEntry[] }> {
  const record = flowOf(bill)
  const flow = await record.catch(() => [])
  const open = flow.filter(({ statusname }) => statusname === '未完成')
  const isTold = open.length > 0 && flow.some(({ stepname }) => stepname === step)
  const steps = isTold ? open : await answerTo(getTaskDetail(bill))
  const hasLeft = areOthers(step, steps)
  if (!steps.length || (needsRecord && !hasLeft)) await record
  return { hasLeft, flow }
}

/** After so many ms without an answer the bill counts as still there. */
const PATIENCE = 5000

/** Whether the bill itself shows by now that it has left a step. In doubt it hasn't, and nobody waits for long. */
export async function showsOther(step: string, bill: BillKey): Promise<boolean> {
  const steps = getTaskDetail(bill).catch(() => [])
  return areOthers(step, (await atMost(PATIENCE, steps)) ?? [])
}
