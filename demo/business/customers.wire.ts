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
  getAccount: () => api.getAccount(clientId),
  async updateMeterNumber() {
    const [{ meterNo }] = (await api.getClientInfos(clientId)).data!
    const codes = { caliber: '20', factory: '', metertype: '', model: '' }
    return api.updateMeterNumber({ meterNo: '20260301', oldMeterNo: meterNo, ...codes })
  },
  getMeterSurvey: () => api.getMeterSurvey(clientId),
} satisfies Wires<typeof api>
