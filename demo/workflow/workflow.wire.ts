import * as api from '@/api/workflow'
import type { Wires } from '../wire'

export default {
  getDataDictionary: () => api.getDataDictionary('101'),
  getFlowStepList: api.getFlowStepList,
  getFlowcode: api.getFlowcode,
  getAllowedFlows: api.getAllowedFlows,
} satisfies Wires<typeof api>
