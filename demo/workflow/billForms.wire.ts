import * as api from '@/api/billForms'
import { clientId, type Wires } from '../wire'

export default {
  getFlowList: api.getFlowList,
  getGridInfo: () => api.getGridInfo({ flowcode: 'FeePriceChange', cardno: '' }),
  getUserFormByCardno: () => api.getUserFormByCardno(clientId),
  getApplyList: () => api.getApplyList('Applicationwater'),
  getDynamicdDictionary: () => api.getDynamicdDictionary('buildteam'),
  getCascadeDataForNew: () =>
    api.getCascadeDataForNew({ type: 'a-b', parentValue: 'E', bColumn: 'b' }),
} satisfies Wires<typeof api>
