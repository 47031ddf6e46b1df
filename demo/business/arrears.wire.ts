import * as api from '@/api/arrears'
import { clientId, type Wires } from '../wire'

export default {
  getReminderFeeData: api.getReminderFeeData,
  hasPaid: () => api.hasPaid(clientId),
  reminderFeeUpload: () =>
    api.reminderFeeUpload({
      remiderid: 60001,
      cardno: clientId,
      remindResult: '月底前缴清',
      remidermode: '电话催缴',
      photofile: '',
    }),
  getReminderFeeDetail: () => api.getReminderFeeDetail('60001'),
  getFeeListArray: () => api.getFeeListArray({ feeStatus: '0', sheetNo: '010203' }),
} satisfies Wires<typeof api>
