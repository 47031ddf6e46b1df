/*
 * Calls the households API with sample data, each time for the bill that firstBill gives. The
 * three updates go through record, which first lists the households and uploads a photo, because
 * the server refuses an unknown 客户编号 or file id.
 */
import * as api from '@/api/households'
import { uploadBillFile } from '@/api/billForms'
import { photo, type Wires } from '../wire'
import { firstBill } from './billLists.wire'

const part = { page: 1, pagenum: 20 }

async function record(meterno: string) {
  const bill = await firstBill()
  const { data } = await api.getProjectList(bill, 1, part)
  const { fileid } = await uploadBillFile(photo.file, photo.filename)
  // State 1 lists households without a meter. A null 客户编号 is sent as '', which the server matches
  // with null.
  const [household] = data as api.HouseholdRecord[]
  return {
    ...bill,
    formname: '用户档案信息',
    formcode: 'updatemeter',
    userno: '1001',
    ltdno: '101',
    clientno: `${household.客户编号 ?? ''}`,
    meterno,
    newdegree: '0',
    ifvalidbsh: 1,
    filename: fileid,
  }
}

export default {
  getProjectList: async () => api.getProjectList(await firstBill(), 1, part),
  getUserWaterList: async () => api.getUserWaterList(await firstBill(), ''),
  // Each update brings a 表身号 of its own, since one held by another household is refused.
  updateProjectData: async () => api.updateProjectData(await record('520119001')),
  updateProjectDataNew: async () => api.updateProjectDataNew(await record('520119002')),
  batchUpdateProjectData: async () => api.batchUpdateProjectData([await record('520119003')]),
  updateUserWaterList: async () => {
    const bill = await firstBill()
    const meterno = '520119001'
    return api.updateUserWaterList(bill, { meterno, checkresult: 0, checkremark: '' })
  },
} satisfies Wires<typeof api>
