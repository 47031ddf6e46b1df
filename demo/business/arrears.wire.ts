import * as api from '@/api/arrears'
import type { Wires } from '../wire'

export default {
  getReminderFeeData: api.getReminderFeeData,
  getFeeListArray: () => api.getFeeListArray({ feeStatus: '0', sheetNo: '010203' }),
} satisfies Wires<typeof api>
