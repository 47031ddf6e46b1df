/*
 * Sample calls to the meter task API. The uploads first fetch a list and report its first task,
 * because the server accepts only a task that is still open.
 */
import * as api from '@/api/meterTasks'
import type { Wires } from '../wire'

/**
 * Carries over the members that identify the task and fills the rest with blanks. An empty list
 * makes the destructuring throw.
 */
const taskOf = async (reply: ReturnType<typeof api.getChangeTasks>) => {
  const { data } = await reply
  const [{ id, clientId, oldMeterNo, oldTo }] = data || []
  return { id, clientId, oldMeterNo, oldTo, remark: '', photoFile: '' }
}

export default {
  getChangeTasks: () => api.getChangeTasks(20, { address: '青石巷' }),
  getDismantlingTasks: () => api.getDismantlingTasks(500),
  getArrearsTasks: () => api.getArrearsTasks('QF', 20, { sheetNo: '' }),
  async uploadChgMeterInfo() {
    const task = await taskOf(api.getChangeTasks(1))
    // The new number must not belong to another customer, or the upload is refused before the task
    // is closed.
    const change = {
      chType: 'HX',
      chDate: '2027-01-01',
      newMeterNo: '520119046',
      newTo: '0',
      caliber: 15,
    }
    return api.uploadChgMeterInfo({ ...task, ...change })
  },
  async uploadRemoMeterInfo() {
    const task = await taskOf(api.getArrearsTasks('QT', 20))
    return api.uploadRemoMeterInfo({ ...task, rmType: '1', rmDate: '2027-01-01' })
  },
} satisfies Wires<typeof api>
