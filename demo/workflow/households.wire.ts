import * as api from '@/api/households'
import type { Wires } from '../wire'
import { firstBill } from './billLists.wire'

export default {
  getProjectList: async () => api.getProjectList(await firstBill(), 1, { page: 1, pagenum: 20 }),
  getUserWaterList: async () => api.getUserWaterList(await firstBill(), ''),
} satisfies Wires<typeof api>
