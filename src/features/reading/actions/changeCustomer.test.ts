/*
 * Runs corrections made at the meter from the tap to the stored row, on a fake phone whose
 * services can be told how to answer. A test opens customer A1 under a utility's profile, makes a
 * change, then checks what was said, sent or stored. Rows outlive a session, so a test may prepare
 * one with `change` before `open`, or let a later session read what an earlier one wrote.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import type { ClientInfo } from '@/api/customers'
import { RequestFailed } from '@/http/failure'
import { change, deferred, downloadBook, open, stored } from '../session/openBook.fake'
import { cancelDeFine, changeField, downloadDate, guiDeFine, setUsertype } from './changeCustomer'
import { edits } from '../parts/customerEdits'
import { phone } from '../phone/services.fake'
import type { ReadingProfile } from '../profile'
import { copyMeterDetail } from '../profiles/copyMeterDetail'
import { lantero } from '../profiles/lantero'
import { meterDetail } from '../profiles/meterDetail'
import { secondGeneral } from '../profiles/secondGeneral'

beforeEach(downloadBook)

test('the server takes a change first; then the row on the phone follows', async () => {
  const hand = phone()
  const { updClientInfo } = hand.services.customer
  const session = await open(lantero, hand)
  expect(await changeField(session, edits.mobileNumber, '23800000000')).toBe(false)
  expect(await changeField(session, edits.contactPhone, '139000112345')).toBe(false)
  expect(updClientInfo).not.toHaveBeenCalled()

  await changeField(session, edits.mobileNumber, '13800000000')
  await setUsertype(session, { pam: '03', pav: '估抄' })
  expect(updClientInfo).toHaveBeenLastCalledWith({
    clientId: 'A1',
    fieldName: '用水状态',
    oldValue: '01',
    newValue: '03',
  })
  // The first failure carries words for the reader, which are shown as they came; the second has
  // none, so the network message takes their place. Neither gets as far as the store, so `sbwz`
  // stays null.
  for (const failure of [new Error('已停用'), new RequestFailed({ errMsg: 'timeout' })]) {
    updClientInfo.mockRejectedValueOnce(failure)
    await changeField(session, edits.place, '井内')
  }
  expect(session.state.item).toMatchObject({
    mobileNo: '13800000000',
    waterState: '估抄',
    sbwz: null,
  })
  // The '-' marks the loading sign closing, which `setUsertype` does only after the success toast
  // and the write to the row.
  expect(hand.said).toEqual([
    '手机号格式不正确',
    '联系电话不能超过11位',
    '数据提交成功',
    '数据上传中...', // nothing is saved until the new state is known
    '数据提交成功',
    '-',
    '已停用',
    '网络异常，请稍后修改',
  ])
})

test('a change that is confirmed three times is sent once', async () => {
  const hand = phone()
  const session = await open(lantero, hand)
  // The presses send the same body, and its JSON is the key of the pending change, so the second
  // and third get the first one's promise. This holds because `changeField` awaits nothing before
  // that lookup.
  const press = () => changeField(session, edits.mobileNumber, '13800000000')
  expect(await Promise.all([press(), press(), press()])).toEqual([true, true, true])
  expect(hand.services.customer.updClientInfo).toHaveBeenCalledOnce()
  expect(hand.said).toEqual(['数据提交成功'])
})

test('an answer after the reader walked on reaches the customer it is about', async () => {
  const hand = phone()
  const { resolve: answer, promise: answered } = deferred<{ code: number }>()
  hand.services.customer.updClientInfo.mockReturnValueOnce(answered)
  const session = await open(lantero, hand)
  // `changeField` has already taken A1's row when it returns its promise, so the step to the next
  // customer can't redirect the write.
  const changing = changeField(session, edits.place, '井内')
  await session.walk.goRight()
  answer({ code: 200 })
  await changing
  expect((await stored('A1')).sbwz).toBe('井内')
  expect((await stored('A3')).sbwz).toBeNull()
})

test('a zeroed meter may read lower at once', async () => {
  const hand = phone()
  const session = await open(lantero, hand)
  session.entry.checkNumber('20')
  // The 20 is typed before the reset is known. The old meter ran from 100 to 130 and the new one
  // from 0 to 20, so the usage becomes 30 + 20 = 50 without typing again.
  await guiDeFine(session, { oldTo: '130', newTo: '' })
  await guiDeFine(session, { oldTo: '130', newTo: '0' })
  expect(session.state.usedWater).toBe(50)
  // The server refuses with '已结算', so the row keeps the reset and the save still reckons 50.
  await cancelDeFine(session)
  expect(hand.said).toEqual(['请输入新表行至', '数据提交成功', '已结算'])
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ thisTO: '20', byyl: 50, userState: '05:归零' })
})

test('a zero reset that is taken back leaves no first reading on the second general screen', async () => {
  const hand = phone()
  hand.services.customer.cancelManualZero.mockResolvedValue({ code: 200 } as never)
  await change('A1', `userState = '05:归零', newTO = '5'`)
  await cancelDeFine(await open(secondGeneral, hand))
  expect(await stored('A1')).toMatchObject({ userState: '01:正常', newTO: '0' })
})

test('a refresh keeps what the server leaves out and spells out the state', async () => {
  const hand = phone()
  const record = { userState: '02', changewater: 7 }
  hand.services.customer.getClientInfos.mockResolvedValue({ code: '200', data: [record] })
  await change('A1', `meterNo = 'M1', balance = '9'`)
  await downloadDate(await open(meterDetail, hand))
  expect(await stored('A1')).toMatchObject({
    userState: '02:换表',
    changewater: '7',
    meterNo: 'M1',
  })
  expect(hand.said.at(-1)).toContain('当前用户存在换表数据')
  // The same record on a screen that stores names: '02' becomes '换表' without its code, and the
  // missing balance is emptied.
  await downloadDate(await open(lantero, hand))
  expect(await stored('A1')).toMatchObject({ userState: '换表', meterNo: 'M1', balance: '' })
  record.userState = '77' // the phone's dictionary is older than this state
  await downloadDate(await open(lantero, hand))
  expect(await stored('A1')).toMatchObject({ userState: '' })
  hand.services.customer.getClientInfos.mockResolvedValue({ code: '200', data: [{}] })
  expect(await downloadDate(await open(meterDetail, hand))).toBe(true)
})

// The last reading is 100, so 170 on the old meter gives 70, and 13 on the new one brings it to
// 83. One session learns of the change and others open the stored row, so the columns it wrote
// must suffice for each screen's reckoning.
describe('a new meter that reads 13, after 70 m³ on the old one, is reckoned alike on every screen', () => {
  const changed = { userState: '02', oldTo: '170', newTo: '0' }
  const refreshed = (data: ClientInfo) => async (profile: ReadingProfile) => {
    const hand = phone()
    hand.services.customer.getClientInfos.mockResolvedValue({ code: '200', data: [data] })
    await downloadDate(await open(profile, hand))
  }
  const zeroed = async (profile: ReadingProfile) =>
    guiDeFine(await open(profile, phone()), { oldTo: '170', newTo: '0' })

  test.each([
    ['数据刷新', refreshed({ ...changed, changewater: '170' }), meterDetail],
    ['数据刷新', refreshed({ ...changed, changewater: '170' }), lantero],
    ['数据刷新 that leaves out the sum', refreshed(changed), lantero],
    ['手工归零', zeroed, lantero],
    ['手工归零', zeroed, secondGeneral],
  ])('by %s', async (_, learns, profile) => {
    // The sum starts at 0, so the right usage has to come from what `learns` stores.
    await change('A1', `changewater = '0'`)
    await learns(profile)
    const usages = [meterDetail, copyMeterDetail, lantero].map(async (screen) => {
      const session = await open(screen, phone())
      session.entry.checkNumber('13')
      return session.state.usedWater
    })
    expect(await Promise.all(usages)).toEqual([83, 83, 83])
  })
})

test('after a refresh a photo that is due is taken anew', async () => {
  const hand = phone()
  hand.services.customer.getClientInfos.mockResolvedValue({
    code: '200',
    data: [{ userState: '01' }],
  })
  await change('A1', 'isphoto = 1')
  const session = await open(lantero, hand)
  // This photo would satisfy the save below if the refresh didn't make the camera forget it.
  await session.camera.showCamera()
  await downloadDate(session)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect(hand.said.at(-1)).toContain('需强制拍照')
  expect(await stored('A1')).toMatchObject({ finished: 0 })
})

test.each([
  [1, { finished: 1, thisTO: '110' }],
  [0, { finished: 0, isupload: 0, thisTO: '' }],
])('a sent reading that the server holds as %j', async (isupload, row) => {
  const hand = phone()
  hand.services.customer.getClientInfos.mockResolvedValue({ code: '200', data: [{ isupload }] })
  await change('A1', `finished = 1, isupload = 1, thisTO = '110'`)
  // Set here so that the cases hold whatever lantero itself chooses. With 1 the reading stays;
  // with 0 the phone's '110' is emptied and the row is unfinished again.
  const refresh = { ...lantero.refresh!, takesBackLost: true }
  await downloadDate(await open({ ...lantero, refresh }, hand))
  expect(await stored('A1')).toMatchObject(row)
})
