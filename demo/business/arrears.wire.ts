import * as api from '@/api/arrears'
import type { Wires } from '../wire'

export default { getReminderFeeData: api.getReminderFeeData } satisfies Wires<typeof api>
