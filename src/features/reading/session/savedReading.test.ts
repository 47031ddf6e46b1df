import { beforeEach, expect, test } from 'vitest'
import { unsavedFigures } from '@/common/tasks'
import { storage } from '@/platform/storage'
import { change, downloadBook, open, stored, usual } from './openBook.fake'
import type { ReadingSession } from '../session'
import { openMeminfo } from '../actions/own/openMeminfo'
import { phone } from '../phone/services.fake'
import { brodmere } from '../profiles/brodmere'
import { copyMeterDetail } from '../profiles/copyMeterDetail'
import { ferrant } from '../profiles/ferrant'

beforeEach(downloadBook)

test('the memo of a saved reading is kept by itself until the server has it', async () => {
  const hand = phone()
  const session = await open({ ...usual, memo: { ...usual.memo, afterReading: true } }, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.saved.keepMemo()
  session.entry.checkNumber('111')
  session.entry.typeMemo('狗')
  await session.saved.keepMemo()
  expect(hand.said).toEqual(['抄表成功', '备注不能为空', '备注保存成功'])
  expect(await stored('A1')).toMatchObject({ memoInfo: '狗', thisTO: '110' })
  expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: '111', saved: '110' }])
})

test('a reading is printed and taken back also while the phone still reads the customer', async () => {
  const hand = phone()
  hand.services.sendsByItself.mockReturnValue(false)
  const session = await open(usual, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  void session.toGetItem()
  await session.saved.printFun()
  expect(hand.services.notice).toHaveBeenCalledOnce()
  void session.toGetItem()
  await session.saved.cancleCopyMeter()
  expect(await stored('A1')).toMatchObject({ finished: 0 })
})

test.each<[string, (session: ReadingSession) => Promise<void>]>([
  ['an arrow', (session) => session.walk.goRight()],
  ['the back key', (session) => session.walk.leave()],
])('a memo that is added to a saved reading stays with it: %s', async (_, leave) => {
  const profile = { ...usual, memo: { ...usual.memo, opened: 'own' } } as const
  const session = await open(profile, phone())
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  session.entry.typeMemo('门锁着')
  await leave(session)
  expect(await stored('A1')).toMatchObject({ memoInfo: '门锁着', thisTO: '110', finished: 1 })
})

test('a memo that is changed in a form of its own keeps its signs', async () => {
  await change('A1', 'finished = 1')
  const hand = phone()
  const session = await open(brodmere, hand)
  openMeminfo(session)
  await hand.services.screen.fill.mock.lastCall![0].send(['3.5吨(估)'])
  await session.walk.goRight()
  expect(await stored('A1')).toMatchObject({ memoInfo: '3.5吨(估)' })
})

test('who reads a customer whose task a colleague has loaded can put his reading right', async () => {
  storage.set('userno', '1001')
  await change('A1', `copyUser = '1002'`)
  const hand = phone()
  const session = await open(usual, hand)
  for (const reading of ['110', '111']) {
    session.entry.checkNumber(reading)
    await session.saveCopyMeter()
    await session.find('A1')
  }
  expect(await stored('A1')).toMatchObject({ thisTO: '111', copyUser: '1001' })
  expect(hand.said.join()).not.toContain('1002')
})

test.each([
  ['gives it back to be put right', ferrant, '忙', '110'],
  ['is gone where it was taken back on purpose', ferrant, null, ''],
  ['is gone where it could be corrected as it was', copyMeterDetail, '忙', ''],
])('a refused reading that is taken back %s', async (_, profile, refusal, typed) => {
  const session = await open(profile, phone())
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await change('A1', refusal ? `refusal = '${refusal}'` : 'refusal = null')
  await session.saved.cancleCopyMeter()
  expect(session).toMatchObject({ state: { thisTO: typed }, entry: { locked: false } })
  session.entry.typeByKeypad(`${typed}9`)
  expect(session.state.thisTO).toBe('9')
})

test('a reading that is taken back can stand in the field again, to be put right', async () => {
  const profile = { ...usual, cancel: { ...usual.cancel, keepsTyped: true } }
  const session = await open(profile, phone())
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.saved.cancleCopyMeter()
  expect(session.state).toMatchObject({ thisTO: '110', usedWater: 10, item: { finished: 0 } })
  expect(await stored('A1')).toMatchObject({ thisTO: '', finished: 0 })
})
