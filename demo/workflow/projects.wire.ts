/*
 * Calls the projects API with sample data for the first bill. The phone number has the form that
 * the server's pattern demands, and of the log's members only fieldids is empty, which its field
 * 'text' allows.
 */
import * as api from '@/api/projects'
import type { Wires } from '../wire'
import { firstBill } from './billLists.wire'

export default {
  sendSms: async () => api.sendSms((await firstBill()).billno, '13900001234', '您好'),
  getSmsList: async () => api.getSmsList(await firstBill(), { page: 1, pagenum: 20 }),
  getProjectFile: async () => api.getProjectFile((await firstBill()).billno),
  saveConstructionLog: async () =>
    api.saveConstructionLog('saveConstructionLog', {
      ...(await firstBill()),
      cardno: '1',
      cardname: '张三',
      address: '青石巷',
      superviseno: 'J1',
      logtime: '2027-01-05',
      result: '1',
      fieldids: '',
    }),
} satisfies Wires<typeof api>
