/*
 * Saves a survey and a meter record for the first bill and lists its surveys; recordid and mdid
 * are empty, so the server adds records instead of changing some.
 */
import * as api from '@/api/processRecords'
import type { Wires } from '../wire'
import { firstBill } from './billLists.wire'

const survey = {
  workno: 'XZ1',
  pbldate: '2027-01-05',
  pblitem: '1',
  pblman: '1001',
  pblresult: '1',
  remark: '',
  recordid: '',
}
const approval = {
  factory: '',
  metertype: '',
  model: '',
  caliber: '15',
  insnum: '',
  remark: '',
  watertype: '1',
  mdid: '',
}

export default {
  async saveProcessRecord() {
    const bill = await firstBill()
    // The third argument differs because the server unwraps JSON for surveys but not for
    // addMaterData.
    await api.saveProcessRecord('addSurveyData', { ...bill, ...survey }, 'json')
    return api.saveProcessRecord('addMaterData', { ...bill, ...approval }, '')
  },
  getProcessRecords: async () => api.getProcessRecords('getSurveyList', await firstBill()),
} satisfies Wires<typeof api>
