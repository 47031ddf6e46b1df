/*
 * Pairs the functions of the billForms API with calls that carry sample arguments, and lets
 * `satisfies` check the table against the module's type.
 */
import * as api from '@/api/billForms'
import { clientId, photo, type Wires } from '../wire'

/**
 * Fills `cardno`, `mobileno`, `newwatertype` and `reason`, the four columns that `begin` requires
 * for this flow; without one of them the submission would be refused.
 */
const application = {
  userno: '1001',
  appuserno: '1001',
  ltdno: '101',
  flowcode: 'FeePriceChange',
  bustype: '1',
  clientid: clientId,
  cardno: clientId,
  key: '1',
  columnname: '',
  fieldids: '',
  mobileno: '13800000000',
  newwatertype: 'C02',
  reason: '开店',
}

export default {
  getFlowList: api.getFlowList,
  getGridInfo: () => api.getGridInfo({ flowcode: 'FeePriceChange', cardno: '' }),
  getUserFormByCardno: () => api.getUserFormByCardno(clientId),
  getApplyList: () => api.getApplyList('Applicationwater'),
  getDynamicdDictionary: () => api.getDynamicdDictionary('buildteam'),
  getOqDynamicdDictionary: () => api.getOqDynamicdDictionary(['caliber', 'user']),
  getCascadeDataForNew: () =>
    api.getCascadeDataForNew({ type: 'a-b', parentValue: 'E', bColumn: 'b' }),
  uploadBillFile: () => api.uploadBillFile(photo.file, photo.filename),
  submit: () => api.submit(application),
} satisfies Wires<typeof api>
