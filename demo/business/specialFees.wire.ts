/*
 * Calls the special fee API with sample arguments and a date range wide enough for the whole list.
 */
import * as api from '@/api/specialFees'
import type { Wires } from '../wire'

const ever = { specialType: '', requestBeginDate: '2000-01-01', requestEndDate: '2999-12-31' }

export default {
  specialinfo: () => api.specialinfo(ever),
  async dealspecial() {
    // A decision needs an open request, so the first one listed is taken.
    const { data } = await api.specialinfo(ever)
    const [{ clientid, requestid, dealtype }] = data || []
    const request = { clientId: clientid, requestId: requestid, dealType: dealtype }
    return api.dealspecial({ ...request, dealResult: '1', dealRemark: '情况属实' })
  },
} satisfies Wires<typeof api>
