import * as api from '@/api/customers'
import { clientId, type Wires } from '../wire'

export default {
  getClientInfos: () => api.getClientInfos(clientId, { isSplit: 1 }),
  updClientInfo: () =>
    api.updClientInfo({
      clientId,
      fieldName: '手机号码',
      oldValue: null,
      newValue: '13800000000',
    }),
  getMeterSurvey: () => api.getMeterSurvey(clientId),
} satisfies Wires<typeof api>
