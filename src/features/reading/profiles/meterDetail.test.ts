import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { deleteSql } from '@/common/sqllite_utils/sqlutil'
import {
  change,
  deferred,
  downloadBook,
  holdServer,
  open,
  photograph,
  stored,
} from '../session/openBook.fake'
import { phone } from '../phone/services.fake'
import type { ReadingSession } from '../session'
import { copyMeterDetail } from './copyMeterDetail'
import { meterDetail } from './meterDetail'

const uploads = { isUploadCopyMeter: true }

beforeEach(downloadBook)

/** Leaves nothing to demand or to ask when this customer's reading is saved. */
async function makeReady(clientId: string) {
  await change(clientId, `checkManner = 1, topLimit = '900', lowLimit = '0', avgwaterNum = 10`)
  await photograph(clientId, 'dial.jpg')
}

test('shows the notice once the server has the reading', async () => {
  await makeReady('A1')
  const hand = phone(uploads)
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('0110')
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['正在提交...', '上传数据成功', '-'])
  expect(hand.services.notice).toHaveBeenCalledOnce()
  expect(session.state.item).toMatchObject({ clientId: 'A1', isupload: 1, thiswaterfee: '30.00' })
  expect(hand.received[0]).toMatchObject({ thisTo: '110', photoFile: 'dial.jpg', checkManner: 1 })
})

test('a reading that is put right on another screen gets another fee', async () => {
  await makeReady('A1')
  for (const [profile, reading, fee] of [
    [meterDetail, '110', '30.00'],
    [copyMeterDetail, '111', '33.00'],
  ] as const) {
    const session = await open(profile, phone())
    session.entry.checkNumber(reading)
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ thisTO: reading, thiswaterfee: fee })
  }
})

test('with the setting for it the next customer comes once the notice is put away', async () => {
  await makeReady('A1')
  const hand = phone({ ...uploads, isAutoCopyMeter: true })
  const { resolve: putAway, promise: closed } = deferred()
  hand.services.notice.mockReturnValue(closed)
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('110')
  const saved = session.saveCopyMeter()
  await vi.waitFor(() => expect(hand.services.notice).toHaveBeenCalledOnce())
  expect(session.state.item).toMatchObject({ clientId: 'A1', isupload: 1 })
  putAway()
  await saved
  expect(session.state.item).toMatchObject({ clientId: 'A2', finished: 0 })
})

test.each([
  ['stays, and sees what was sent', async () => {}, { thisTO: '110', usedWater: 10 }, 1],
  [
    'has walked on, and is left alone',
    (session: ReadingSession) => session.walk.goRight(),
    { thisTO: '', item: { clientId: 'A2' } },
    0,
  ],
])('a slow server answers a reader who %s', async (_, meanwhile, shown, notices) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await makeReady('A1')
  const hand = phone(uploads)
  const server = holdServer(hand)
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('110')
  const saved = session.saveCopyMeter()
  await vi.waitFor(() => expect(hand.said).toEqual(['正在提交...']))
  await vi.advanceTimersByTimeAsync(10_000)
  await saved
  session.entry.checkNumber('1105')
  await meanwhile(session)
  server.answer()
  await session.settled()
  expect(session.state).toMatchObject(shown)
  expect(hand.services.notice).toHaveBeenCalledTimes(notices)
  expect(await stored('A1')).toMatchObject({ thisTO: '110', isupload: 1 })
})

test('only the first of several readings waits for a server that is silent', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const hand = phone(uploads)
  const server = holdServer(hand)
  await makeReady('A1')
  await makeReady('A2')
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('110')
  const saved = session.saveCopyMeter()
  await vi.waitFor(() => expect(hand.said).toEqual(['正在提交...']))
  await vi.advanceTimersByTimeAsync(10_000)
  await saved

  await session.walk.goRight()
  hand.said.length = 0
  session.entry.checkNumber('111')
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['保存成功'])
  server.answer()
  await session.settled()
  expect(await stored('A2')).toMatchObject({ isupload: 1 })
})

test('a refusal can be confirmed: no loading sign lies over it', async () => {
  await makeReady('A1')
  const hand = phone(uploads)
  hand.server.mockResolvedValue({ refused: ['A1'], message: '户号不存在' })
  hand.services.screen.tell = (text) => {
    hand.said.push(text)
    return new Promise(() => {})
  }
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['正在提交...', '上传失败,户号不存在，户号：A1', '-'])
})

test('works offline: saved, said, and the notice comes from the phone', async () => {
  await makeReady('A1')
  const hand = phone(uploads)
  hand.services.online.mockReturnValue(false)
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['网络异常，请稍后修改', '保存成功'])
  expect(hand.services.notice).toHaveBeenCalledOnce()
  expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0, ycbz: 0 })
})

test('a usage beyond both bounds is asked about once', async () => {
  await makeReady('A1')
  await change('A1', `topLimit = '', lowLimit = '50', avgwaterNum = 40`)
  const hand = phone()
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['实用水量大于异常上限！', '保存成功'])
  expect(await stored('A1')).toMatchObject({ thisTO: '110', ycbz: 1 })
})

test('a due periodic check comes first', async () => {
  await change('A1', `cycleFlag = '1', cycleFinish = '1', userState = '02:换表'`)
  const hand = phone()
  await open(meterDetail, hand)
  expect(hand.said).toEqual([
    '当前用户存在周期检任务，请先进行周期检数据完善',
    '/pages/business/cycleMeter/cycleDetail',
  ])
})

test('who comes back from the check with it still due leaves unasked, but is asked at the next such meter', async () => {
  for (const clientId of ['A1', 'A2']) await change(clientId, `cycleFlag = '1', cycleFinish = '1'`)
  const hand = phone({ walksAll: true })
  const session = await open(meterDetail, hand)
  const asked = [...hand.said]
  await session.toGetItem()
  expect(hand.said.splice(0)).toEqual([...asked, 'left'])
  await session.walk.goRight()
  expect(hand.said).toEqual(['下一户', ...asked])
})

test('an arrow that leads to a changed meter reminds of it, too', async () => {
  await change('A2', `userState = '04:换表'`)
  const hand = phone()
  const session = await open(meterDetail, hand)
  await session.walk.goRight()
  expect(hand.said).toEqual(['下一户', expect.stringContaining('换表数据')])
})

test('walks the tab only while the switch for all is off', async () => {
  await change('A2', 'finished = 1')
  const settings = { walksAll: true }
  const session = await open(meterDetail, phone(settings), { tabtext: '未抄' })
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A2')
  await session.walk.goLeft()
  settings.walksAll = false
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A3')
})

test('shown again, it keeps what is typed and sees what another page changed', async () => {
  const session = await open(meterDetail, phone())
  session.entry.checkNumber('110')
  await change('A1', `userState = '02:换表', changewater = '5'`)
  await session.toGetItem()
  expect(session.state).toMatchObject({ thisTO: '110', usedWater: 15 })
})

test('the photo that a saved reading lost can be taken again', async () => {
  await makeReady('A1')
  const hand = phone()
  const session = await open(meterDetail, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.camera.showCamera()
  expect(hand.said).toEqual(['保存成功', '先上传抄表数据,再补录拍照!'])
  await deleteSql('pht_record', '1 = 1')
  await session.camera.showCamera()
  expect(hand.services.photos.take).toHaveBeenCalledOnce()
})

test('what was typed and not saved is there again, until it is saved or a new period comes', async () => {
  await change('A1', `copyId = '7'`)
  const session = await open(meterDetail, phone())
  session.entry.checkNumber('110')
  session.entry.typeMemo('狗')
  await session.walk.goRight()
  expect(session.state).toMatchObject({ thisTO: '', memoInfo: '' })
  await session.walk.goLeft()
  expect(session.state).toMatchObject({ thisTO: '110', usedWater: 10, memoInfo: '狗' })

  const again = async () => (await open(meterDetail, phone())).state
  expect(await again()).toMatchObject({ thisTO: '110', memoInfo: '狗' })
  await change('A1', `copyId = '8'`)
  expect(await again()).toMatchObject({ thisTO: '', memoInfo: '' })
  await change('A1', `copyId = '7', checkManner = 1, avgwaterNum = 10`)
  await photograph('A1', 'dial.jpg')
  await session.saveCopyMeter()
  await session.saved.cancleCopyMeter()
  expect(await again()).toMatchObject({ thisTO: '', memoInfo: '' })
})
