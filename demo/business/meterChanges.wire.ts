/*
 * Sample calls to the meter change API; reason '21' is the first that getChangeReson lists for
 * type '2'.
 */
import * as api from '@/api/meterChanges'
import { clientId, type Wires } from '../wire'

export default {
  getChangeReson: () => api.getChangeReson('2'),
  createChangeTableTask: () =>
    api.createChangeTableTask({
      clientid: clientId,
      tableclerk: '1005',
      changetabletype: '2',
      changetablereson: '21',
    }),
  createDownMeter: () => api.createDownMeter({ clientId, tableClerk: '1005', downTableType: '1' }),
} satisfies Wires<typeof api>
