import * as api from '@/api/bills'
import type { Wires } from '../wire'
import { firstBill } from './billLists.wire'

const forBill = (ask: (bill: api.BillKey) => Promise<unknown>) => async () => ask(await firstBill())

export default {
  getTaskDetail: forBill(api.getTaskDetail),
  getDealProcessInfo: forBill(({ billno }) => api.getDealProcessInfo({ billno })),
  getNextAppuserByStepName: forBill(({ processid }) =>
    api.getNextAppuserByStepName({ flowcode: 'XZYH', stepname: '工程施工', stepid: processid }),
  ),
  getQueryDealUserList: forBill((bill) => api.getQueryDealUserList({ ...bill, deptno: '10102' })),
  getAPPForm: forBill(api.getAPPForm),
  getBudgetFee: forBill(api.getBudgetFee),
  getBackProcessStep: forBill(api.getBackProcessStep),
  getProcessListByBillno: forBill(api.getProcessListByBillno),
  saveDealUser: forBill((bill) => api.saveDealUser(bill, 'XZYH', '1001')),
} satisfies Wires<typeof api>
