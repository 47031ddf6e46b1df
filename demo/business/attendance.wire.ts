import * as api from '@/api/attendance'
import type { Wires } from '../wire'

export default {
  checkWork: () =>
    api.checkWork({
      signType: '签到',
      checkWorkDate: '2027-01-05',
      clockTime: '08:58:00',
      address: '',
      equipmentId: '',
      latitude: 32.05,
      longitude: 118.8,
    }),
} satisfies Wires<typeof api>
