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
  findClients: () => api.findClients({ clientName: '小区总表' }, { page: 1, pageNum: 20 }),
  getClient: () =>
    api.getClient(clientId, { isSplit: 1, sheetNo: '010201', meterNumber: 1, concentratorNo: 2 }),
  getCopyRecord: () => api.getCopyRecord(clientId),
  getBackMeterByclientId: () => api.getBackMeterByclientId(clientId),
  updCopyDataTc: () =>
    api.updCopyDataTc({
      clientId,
      thisCopyDate: '2027-01-05 09:12:33',
      thisTo: '99999',
      remark: '',
      basepriceidtype: 0,
    }),
  getAccount: () => api.getAccount(clientId),
  async updateMeterNumber() {
    const [{ meterNo }] = (await api.getClientInfos(clientId)).data!
    const codes = { caliber: '20', factory: '', metertype: '', model: '' }
    return api.updateMeterNumber({ meterNo: '20260301', oldMeterNo: meterNo, ...codes })
  },
  meterSurvey: () =>
    api.meterSurvey({
      clientId,
      oldMeterNo: '418800000',
      oldCaliber: 'DN15',
      oldMeterType: '1:旋翼机械表',
      sealNo: 'QF10000',
      gpspoint: '',
      remark: '',
      meterNo: '418800001',
      meterState: '1',
      caliber: '15',
      caliberState: '1',
      meterType: '1',
      putMeterWay: '1',
      address: '青石巷9号',
      phone: '',
      waterType: 'C01',
      otherProblem: '1',
    }),
  getMeterSurvey: () => api.getMeterSurvey(clientId),
} satisfies Wires<typeof api>
