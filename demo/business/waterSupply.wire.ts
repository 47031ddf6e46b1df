/*
 * Calls the water supply API with sample arguments; both reports share the fields in order.
 */
import * as api from '@/api/waterSupply'
import { clientId, type Wires } from '../wire'

const order = { cardNo: clientId, meterReader: '1001', timestamp: '2027-01-05' }

export default {
  getMeterStopOpenTask: () => api.getMeterStopOpenTask('1', { address: '青石巷', cardNo: '' }),
  // With an empty stopId this is a new order, so it needs no open task. The empty openId below
  // works likewise.
  uploadStopMeterInfo: () =>
    api.uploadStopMeterInfo({
      ...order,
      stopId: '',
      stopReason: '2',
      stopWay: '3',
      meterBottom: '120',
      stopTime: '2027-01-05',
    }),
  uploadOpenMeterInfo: () =>
    api.uploadOpenMeterInfo({ ...order, openId: '', openTime: '2027-01-05' }),
  // Code 1 marks the customer as stopped.
  stopAfterUpload: () => api.stopAfterUpload([{ clientId, syscode: 1, stopWay: '2' }]),
} satisfies Wires<typeof api>
