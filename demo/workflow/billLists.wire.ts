/*
 * Sample calls for the bill lists, all asking for the first page of 20 where paging applies.
 * `firstBill` also serves other wires that need a real bill to work on.
 */
import * as api from '@/api/billLists'
import { clientId, type Wires } from '../wire'

const part = { page: 1, pagenum: 20 }

/** A bill that waits for the reader. */
export async function firstBill(flowcode = 'XZYH') {
  // At least one bill of this flow must be waiting. With an empty list `data` is '', `row` is
  // undefined and reading its number throws.
  const { data } = await api.getSelfUserTask({ flowcode }, part)
  const [row] = data as api.BillRow[]
  return { billno: `${row.单据编号}`, processid: `${row.处理编号}` }
}

export default {
  getSelfUserTask: () => firstBill(),
  getSiteTasks: () => api.getSiteTasks({ nodetype: '2' }, part),
  getSelfUserTaskCount: api.getSelfUserTaskCount,
  getBusFinishBillist: () => api.getBusFinishBillist({ nodetype: '2' }, part),
  getBusMonitorBillist: () => api.getBusMonitorBillist({ hh: clientId }, part),
  findBills: () => api.findBills({ cardno: clientId, flowcode: 'XZYH' }, part),
  getTaskInfoForOq: () => api.getTaskInfoForOq({}, part, 'dbwl'),
  getTaskCountForOq: api.getTaskCountForOq,
} satisfies Wires<typeof api>
