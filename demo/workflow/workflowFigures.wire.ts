import * as api from '@/api/workflowFigures'
import type { Wires } from '../wire'

export default {
  getWorkFlowStatits: api.getWorkFlowStatits,
  billStatistics: api.billStatistics,
  getCompletion: api.getCompletion,
  getCompletionRank: api.getCompletionRank,
} satisfies Wires<typeof api>
