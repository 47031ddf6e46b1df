/*
 * Sample calls for the remote meters.
 */
import * as api from '@/api/remoteMeters'
import { clientId, type Wires } from '../wire'

export default {
  operateValue: () => api.operateValue(clientId, '-1'),
  getOperateLog: () => api.getOperateLog(clientId),
  // The later day is passed before the earlier one.
  getDayDataLog: () => api.getDayDataLog(clientId, '2027-01-05', '2027-01-01'),
} satisfies Wires<typeof api>
