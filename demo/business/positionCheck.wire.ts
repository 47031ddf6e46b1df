/*
 * Calls the position check API with sample arguments; state 2 only asks.
 */
import * as api from '@/api/positionCheck'
import type { Wires } from '../wire'

export default {
  getCopyUserList: api.getCopyUserList,
  installUser: () => api.installUser([{ insState: 2, userNo: '1001' }]),
} satisfies Wires<typeof api>
