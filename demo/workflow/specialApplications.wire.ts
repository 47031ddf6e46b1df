/*
 * Calls the applications API with sample data. decision fetches the first open application anew
 * for each call, because the server refuses to decide one twice; every deciding call therefore
 * uses one up, and the server's samples bring three open ones.
 */
import * as api from '@/api/specialApplications'
import type { Wires } from '../wire'
import { firstBill } from './billLists.wire'

async function decision() {
  const [application] = await api.getOpenApplications()
  return {
    delayedid: `${application.延时编号}`,
    billno: `${application.单据编号}`,
    processid: `${application.处理编号}`,
    newtime: `${application.申请完成时间}`,
    state: '1',
    verifyinfo: '',
  }
}

export default {
  saveDelayed: async () =>
    api.saveDelayed({
      ...(await firstBill()),
      oldtime: '2027-01-05',
      newtime: '2027-01-12',
      advantime: '',
      applyinfo: '降雨',
      verifiertype: '1',
    }),
  getDelayedlist: () => api.getDelayedlist('0', { page: 1, pagenum: 20 }),
  getOpenApplications: api.getOpenApplications,
  updateDelayedById: async () =>
    api.updateDelayedById({ ...(await decision()), applyinfo: '降雨' }),
  dealDelayedData: async () => api.dealDelayedData({ ...(await decision()), verifiertype: '1' }),
} satisfies Wires<typeof api>
