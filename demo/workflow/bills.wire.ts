/*
 * Sample calls for the routes of a single bill. Since these need a bill that exists, `forBill` and
 * the last two entries first ask `firstBill` for one that is waiting and pass its keys on.
 */
import * as api from '@/api/bills'
import type { Wires } from '../wire'
import { firstBill } from './billLists.wire'

/**
 * The bill is looked up at each call and not once on loading, because a decision made in between
 * can take it off the list.
 */
const forBill = (ask: (bill: api.BillKey) => Promise<unknown>) => async () => ask(await firstBill())

export default {
  getTaskDetail: forBill(api.getTaskDetail),
  getDealProcessInfo: forBill(({ billno }) => api.getDealProcessInfo(billno)),
  getNextAppuserByStepName: forBill(({ processid }) =>
    api.getNextAppuserByStepName({ flowcode: 'XZYH', stepname: '工程施工', stepid: processid }),
  ),
  getQueryDealUserList: forBill((bill) => api.getQueryDealUserList({ ...bill, deptno: '10102' })),
  getAPPForm: forBill(api.getAPPForm),
  getBudgetFee: forBill(api.getBudgetFee),
  getBackProcessStep: forBill(api.getBackProcessStep),
  getProcessListByBillno: forBill(api.getProcessListByBillno),
  saveDealUser: forBill((bill) => api.saveDealUser(bill, 'XZYH', '1001')),
  // Approves a bill of another flow than the one `forBill` uses. `firstBill` supplies `billno` and
  // `processid`, which the route requires.
  dealBill: async () => {
    const sender = { userno: '1001', ltdno: '101', dealuser: '1001', bustype: '1' }
    const decision = { dealresult: '1', dealremark: '同意' }
    return api.dealBill({ ...sender, ...(await firstBill('GHYH')), ...decision })
  },
  undoProcesses: async () => api.undoProcesses((await firstBill('GHYH')).billno),
} satisfies Wires<typeof api>
