/*
 * Sample calls to the inspection API; '10011' is the id inspectionsOf gives user 1001's first
 * round.
 */
import * as api from '@/api/inspection'
import { clientId, type Wires } from '../wire'

export default {
  patrolDataDown: api.patrolDataDown,
  patrolTaskUpdate: () => api.patrolTaskUpdate('10011', '沿线正常'),
  addProjectInfo: () =>
    api.addProjectInfo({
      clientId,
      address: '青石巷9号',
      applyreson: '井盖破损',
      managetype: '4',
    }),
} satisfies Wires<typeof api>
