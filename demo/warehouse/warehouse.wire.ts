/*
 * Lists a sample call for each request of the warehouse module, nested like the module itself. The
 * calls share the signed-in user's staging on the server, so they work only in the order written:
 * stage, look, book, drop. The calls after the two directions stage a meter of their own, because
 * the earlier ones have used theirs up.
 */
import * as api from '@/api/warehouse'
import { photo, type Wires } from '../wire'

/**
 * The inbound shape stands for outbound too, so one helper can serve both.
 */
type Bookings = typeof api.inBound

const people = { handleKeeper: '881001', warehouseKeeper: '701', meterUsage: '1', remark: '' }
const arrival = { contractId: 5018, contractNo: 'HT-2026-018', purchaseUnit: '', warehouse: '1' }
const filter = { workflowId: '', workflowName: '', objectName: '', createTime: '', bindingNum: '' }
const binding = { outboundType: '4', bindingType: '1' }

/**
 * Fetches the meter first, as a staging carries whole meters and not numbers. The quantity 1 fits
 * the single meter.
 */
async function stage(bookings: Bookings, meterNo: string, choices: object) {
  const meterInfoList = await api.getMeterInfoByMeterNo([meterNo])
  return bookings.stage({ ...people, ...choices, meterInfoList, quantity: 1 })
}

/**
 * This meter is in a delivered box, while the outbound one below, 417120001, is in stock from the
 * start. So the outbound calls don't depend on the inbound ones.
 */
const stageIn = (meterNo = '418823601') =>
  stage(api.inBound, meterNo, { ...arrival, inboundType: '1' })
const stageOut = () =>
  stage(api.outBound, '417120001', {
    outboundType: '1',
    useUnit: '1',
    contractNos: '',
    fileList: [],
  })

const calls = (
  bookings: Bookings,
  stageOne: () => Promise<unknown>,
  filters: Record<string, string>,
) => ({
  stage: stageOne,
  staged: bookings.staged,
  summary: bookings.summary,
  // Sends back what the server holds, so the stage call must have come before.
  book: async () => bookings.book((await bookings.staged()) as api.Staging),
  drop: bookings.drop,
  records: () => bookings.records(filters),
  // No record needs to have this id: the route answers an empty list when it finds none.
  metersOf: () => bookings.metersOf('1'),
})

export default {
  getComJsonData: () => api.getComJsonData('hv_inttype'),
  getContractIdAndNoByNo: () => api.getContractIdAndNoByNo('2026'),
  getMeterInfoByMeterNo: () => api.getMeterInfoByMeterNo(['418823601']),
  inBound: calls(api.inBound, () => stageIn(), {
    inboundId: '',
    inboundDateStart: '',
    inboundType: '',
    contractNo: '',
  }),
  outBound: calls(api.outBound, stageOut, {
    outboundId: '',
    outboundDateStart: '',
    outboundType: '',
  }),
  selectMeterInfoStaging: async () => {
    // Takes the next meter, since 418823601 has been booked in by the inbound calls above.
    await stageIn('418823602')
    return api.selectMeterInfoStaging()
  },
  updateMeterInfoStaging: async () => {
    // Uses the staging left by the entry before; each meter keeps its number as old and new.
    const meters = await api.selectMeterInfoStaging()
    return api.updateMeterInfoStaging(meters.map((one) => ({ ...one, oldMeterNo: one.meterNo })))
  },
  getWorkflowMeterInfoList: () => api.getWorkflowMeterInfoList(filter, 1, binding),
  getWorkflowMeterCountInfoList: () =>
    api.getWorkflowMeterCountInfoList({ bindingNum: 'KB-61' }, binding),
  storeFile: () => api.storeFile(photo.file, photo.filename),
  readFile: async () => api.readFile((await api.storeFile(photo.file, photo.filename)).ossId),
} satisfies Wires<typeof api>
