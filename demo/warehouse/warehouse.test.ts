/*
 * Walks the app's own warehouse calls through one long story against the demo servers. Two meters
 * are looked up, staged, corrected and booked in; then orders are counted, a picture is stored and
 * read, and an outbound staging is made and dropped. The steps build on one another, so their
 * order matters. At the end the inbound record must be found again by its day and by its id.
 */
import { expect, it } from 'vitest'
import type { Staging } from '@/api/warehouse'
import { signedInApp } from '../app.fake'

signedInApp()

it('books meters in and out of the warehouse, whatever server was typed in at the login', async () => {
  // Loaded here and not at the top, since static imports would be evaluated before signedInApp()
  // has run.
  const { storage } = await import('@/platform/storage')
  const warehouse = await import('@/api/warehouse')
  // An address typed in at the login must not lead the requests away from the demo servers.
  storage.set('ip', '10.0.0.5')
  storage.set('port', '8080')
  const people = { handleKeeper: '881001', warehouseKeeper: '701' }
  const common = { ...people, quantity: '2', meterUsage: '1,2', remark: '' }
  const [contract] = await warehouse.getContractIdAndNoByNo('018')
  // The server has no meter 5 and leaves it out, so two remain, as the quantity says.
  const meters = await warehouse.getMeterInfoByMeterNo(['418823601', '418823602', '5'])
  const { inBound, outBound } = warehouse
  await inBound.stage({
    meterInfoList: meters,
    ...common,
    contractId: String(contract.id),
    contractNo: contract.contractNo,
    inboundType: '1',
    warehouse: '1',
    purchaseUnit: '',
  })
  const staged = await warehouse.selectMeterInfoStaging()
  // The meters were delivered with caliber 20; 25 shows in the summary only if the correction
  // reached the staging.
  const corrected = staged.map((meter) => ({ ...meter, oldMeterNo: meter.meterNo, caliber: '25' }))
  await warehouse.updateMeterInfoStaging(corrected)
  expect(await inBound.summary()).toMatchObject({ caliberTotalList: [{ caliber: '25', total: 2 }] })
  const staging = await inBound.staged()
  await inBound.book(staging as Staging)
  // Booking uses the staging up, so the same data can't be booked twice.
  await expect(inBound.book(staging as Staging)).rejects.toThrow('没有待确认的数据')

  const binding = { outboundType: '4', bindingType: '2' }
  const everything = { workflowId: '', workflowName: '', objectName: '', createTime: '' }
  const orders = await warehouse.getWorkflowMeterInfoList(
    { ...everything, bindingNum: 'KB-61' },
    1,
    binding,
  )
  const workflowIdS = orders.records.map(({ workflowId }) => workflowId)
  const counts = await warehouse.getWorkflowMeterCountInfoList({ workflowIdS }, binding)
  // KB-61 binds the first two orders: 3 + 1 meters and 2 meters make 6, and none has left yet.
  expect(counts).toMatchObject({ meterTotalNum: 6, waitOutboundNum: 6 })
  const picture = await warehouse.storeFile(new Blob(['a box']), 'box.jpg')
  expect(await (await warehouse.readFile(picture.ossId)).text()).toBe('a box')
  await outBound.stage({
    meterInfoList: await warehouse.getMeterInfoByMeterNo(['418823601', '418823602']),
    ...common,
    contractNos: contract.contractNo,
    outboundType: '1',
    useUnit: '1',
    fileList: [picture],
  })
  // Dropped, not booked, so both meters stay in stock.
  await outBound.drop()
  expect(await outBound.staged()).toBeFalsy()

  const all = { inboundId: '', inboundDateStart: '', inboundType: '1', contractNo: '' }
  const { records } = await inBound.records(all)
  // Keeps the day, the first ten characters. Narrowing the search to it must give the same
  // records.
  const day = String(records[0].inboundDate).slice(0, 10)
  const ofDay = { ...all, inboundDate: day, inboundDateText: day }
  expect((await inBound.records(ofDay)).records).toEqual(records)
  const booked = await inBound.metersOf(String(records[0].inboundId))
  expect(booked.map(({ meterNo }) => meterNo)).toEqual(['418823601', '418823602'])
})
