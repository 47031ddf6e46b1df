import type { Flow } from '@/api/workflow'
import { text } from '@/common/stored'
import { storage } from '@/platform/storage'

/** The dictionary download may have stored them in the engine's older form, with the code at element 0. */
type StoredFlow = Partial<Flow> & { 0?: string }

/** The flows in which the user takes part, fit to choose from. */
export const ownFlows = (): { text: string; value: string }[] =>
  (storage.get<StoredFlow[]>('formcodeDate') ?? []).map((flow) => ({
    text: text(flow.flowname),
    value: text(flow.formcode ?? flow[0]),
  }))
