/*
 * Calls the salary API with sample arguments; the upload borrows its packet from the copy wires.
 */
import * as api from '@/api/salary'
import { readingPacket } from './copy.wire'
import { clientId, type Wires } from '../wire'

const page = { page: 1, pageNum: 20 }

export default {
  querySheetNoList: () => api.querySheetNoList({ sheetNo: '', ...page }),
  querySalaryTotal: api.querySalaryTotal,
  queryUserList: () => api.queryUserList({ sheetNo: '010201', clientId: '', ...page }),
  queryWaterFee: () => api.queryWaterFee(clientId, '1'),
  queryHistoryPic: () => api.queryHistoryPic(clientId, 1),
  uploadOrRefuse: async () => {
    // Parts the sender from the readings, so that one reading is sent, with the totalFlag that
    // this endpoint's contract names.
    const { param, ...sender } = await readingPacket()
    return api.uploadOrRefuse({ ...sender, param: [{ ...param[0], totalFlag: '0' }] })
  },
} satisfies Wires<typeof api>
