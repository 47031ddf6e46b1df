import * as api from '@/api/cycle'
import { clientId, type Wires } from '../wire'

const check = {
  copyId: '1',
  clientid: clientId,
  cliber: '15',
  meterNo: '418800001',
  factory: '1',
  meterType: '1',
  thisTo: '500',
  cycleDate: '2027-01-05',
  remark: '',
  isupload: '0',
  finished: '1',
}

export default { uploadCycleData: () => api.uploadCycleData([check]) } satisfies Wires<typeof api>
