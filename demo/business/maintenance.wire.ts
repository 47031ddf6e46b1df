/*
 * Sample calls to the maintenance API, with one result body shared by both inserts.
 */
import * as api from '@/api/maintenance'
import { clientId, type Wires } from '../wire'

const result = { dealresult: '已更换阀门', managetype: '1', remark: '', filename: '' }

export default {
  getMaintainTask: () => api.getMaintainTask({ pagenum: 20, address: '青石巷' }),
  getSurfaceWellTask: () => api.getSurfaceWellTask({ pagenum: 20, wellNo: 'JJ1000' }),
  async insertMaintainResult() {
    // Fetches an open task first, because a logId is accepted only once. With no task left, the
    // destructuring below throws.
    const { data } = await api.getMaintainTask({ pagenum: 1 })
    const [{ logId, clientId }] = data || []
    return api.insertMaintainResult({ ...result, logId, clientId })
  },
  insertSurfaceWellTask: () => api.insertSurfaceWellTask({ ...result, clientId, gpspoint: '' }),
} satisfies Wires<typeof api>
