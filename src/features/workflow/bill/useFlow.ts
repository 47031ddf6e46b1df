import { computed, ref, shallowRef } from 'vue'
import { getDealProcessInfo, type FlowEntry } from '@/api/bills'
import { problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import { isDone } from '../decisions/standing'
import { flowOnPhone, type BillQuery } from './openBill'

/** How a page asks for what happened to its bill. */
export interface FlowRequest {
  /** What the engine is told beside the bill's number. */
  also?(query: BillQuery): Parameters<typeof getDealProcessInfo>[1]
  /** Who had the bill before is asked for by itself. */
  former?: boolean
}

/** The bill went back to an earlier step: returned, or not agreed to. */
const isSentBack = (entry: FlowEntry) =>
  isDone(entry) && ['0', '2'].includes(text(entry.dealresult))

export const entryState = (entry: FlowEntry): 'now' | 'back' | 'done' =>
  isSentBack(entry) ? 'back' : isDone(entry) ? 'done' : 'now'

const formerOf = (entries: readonly FlowEntry[]) => text(entries.at(-2)?.dealname)

/** What happened to a bill, as the phone has it until the engine tells. */
export function useFlow(query: BillQuery, { also, former }: FlowRequest) {
  const { billno } = query
  const flow = shallowRef(flowOnPhone(query))
  const problem = ref('')
  const predecessor = ref(formerOf(flow.value))

  if (billno && former)
    getDealProcessInfo(billno).then(
      (found) => (predecessor.value = formerOf(found)),
      console.debug, // the flow record tells what is wrong
    )
  if (billno)
    getDealProcessInfo(billno, also?.(query)).then(
      (found) => (flow.value = found),
      (error: unknown) => (problem.value = flow.value.length ? '' : problemText(error)),
    )

  /** Why the bill is here again. */
  const returned = computed(() => {
    const last = flow.value.findLast(isDone)
    return last && isSentBack(last) ? text(last.dealremark) : ''
  })
  return { flow, problem, predecessor, returned }
}
