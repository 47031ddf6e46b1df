import type { Flow } from '@/api/workflow'
import { text } from '@/common/stored'
import { storage } from '@/platform/storage'

/** The dictionary download may have stored them in the engine's older form, with the code at element 0. */
type StoredFlow = Partial<Flow> & { 0?: string }

const storedFlows = () => storage.get<StoredFlow[]>('formcodeDate') ?? []

/** The steps of one of them. */
export const stepsOf = (flowcode: string): string[] => {
  const flow = storedFlows().find((one) => text(one.formcode ?? one[0]) === flowcode)
  return (flow?.stepname || []).map(({ stepname }) => stepname)
}

/** The flows in which the user takes part, fit to choose from. */
export const ownFlows = (): { text: string; value: string }[] =>
  storedFlows().map((flow) => ({
    text: text(flow.flowname),
    value: text(flow.formcode ?? flow[0]),
  }))
