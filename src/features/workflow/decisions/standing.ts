import { getDealProcessInfo, getTaskDetail, type BillKey, type FlowEntry } from '@/api/bills'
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

/** Any answer will do but silence: an engine may lack a request, refuse it, or tell nothing. */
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

/**
 * Whether the bill has left a step. The record tells, or the bill itself where that calls its steps otherwise or is of no
 * use. One that the engine doesn't show stands at no other step. Rejects while nobody answers; `hasRecord`: the engine has
 * told from the record before, so if only that is silent now, it will come back.
 */
export async function standingAt(
  step: string,
  bill: BillKey,
  hasRecord: boolean,
): Promise<{ hasLeft: boolean; flow: FlowEntry[] }> {
  const record = flowOf(bill)
  const flow = await (hasRecord ? record : record.catch(() => []))
  const open = flow.filter((entry) => !isDone(entry))
  const isTold = open.length > 0 && flow.some(({ stepname }) => stepname === step)
  const steps = isTold ? open : await answerTo(getTaskDetail(bill))
  if (!steps.length) await record
  return { hasLeft: steps.length > 0 && steps.every(({ stepname }) => stepname !== step), flow }
}
