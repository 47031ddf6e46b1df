/*
 * Pairs members of the fee API with calls on fixed sample arguments, for `Wires` to check by type;
 * getCbjSysParams stands as the bare function, since it is given no arguments here.
 */
import * as api from '@/api/fees'
import { clientId, type Wires } from '../wire'

export default {
  queryfee: () => api.queryfee({ clientId, copyId: '1', thisTo: '5000', option: '0' }),
  queryFee: () => api.queryFee({ clientId, copyId: '1', thisTo: '5000' }),
  getFeeBills: () => api.getFeeBills(clientId, '20260301', '20260331'),
  getCardnoFeeList: () => api.getCardnoFeeList(clientId),
  queryEmptyTaskList: () => api.queryEmptyTaskList(clientId),
  emptyTaskFeeUpload: () =>
    api.emptyTaskFeeUpload({ clientId, clientName: '许知夏', photoFile: '' }),
  getCbjSysParams: api.getCbjSysParams,
} satisfies Wires<typeof api>
