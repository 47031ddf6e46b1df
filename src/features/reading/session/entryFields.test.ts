import { beforeEach, describe, expect, test, vi } from 'vitest'
import { insertSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { typedDraft, unsavedFigures } from '@/common/tasks'
import { storage } from '@/platform/storage'
import { change, deferred, downloadBook, first, open, stored, usual } from './openBook.fake'
import { setUsertype } from '../actions/changeCustomer'
import { positionAllowed } from '../parts/gates'
import { phone } from '../phone/services.fake'
import type { ReadingProfile } from '../profile'
import { copyMeterDetail } from '../profiles/copyMeterDetail'
import { dudeduvedu } from '../profiles/dudeduvedu'
import { lantero } from '../profiles/lantero'
import { meterDetail } from '../profiles/meterDetail'
import { nembra } from '../profiles/nembra'
import { unreadable } from '../rules/rowTests'
import type { ReadingSession } from '../session'

beforeEach(downloadBook)

test.each([
  [
    'a download that brings its customer anew',
    () =>
      together([
        { sql: `delete from tb_task where clientId = 'A1'` },
        { insert: 'tb_task', columns: Object.keys(first).join(), rows: [{ ...first, preTo: 105 }] },
      ]),
  ],
  ['another previous reading', () => change('A1', `preTo = '105'`)],
])('a typed reading outlives %s', async (_, happens) => {
  const hand = phone()
  const session = await open(usual, hand)
  session.entry.checkNumber('110')
  await happens()
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['任务已重新下载，请核对后再保存'])
  expect(session.state).toMatchObject({ thisTO: '110', usedWater: 5 })
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ thisTO: '110', byyl: 5, finished: 1 })
})

test.each([
  ['typed', usual, ''],
  ['saved', meterDetail, `finished = 1, thisTO = '110', byyl = 10`],
])('a reading that was %s ends with its period', async (_, profile, saved) => {
  if (saved) await change('A1', saved)
  const session = await open(profile, phone())
  if (!saved) session.entry.checkNumber('110')
  await change('A1', `scantime = '202702', finished = 0, thisTO = null, byyl = null`)
  await session.toGetItem()
  expect(session.state).toMatchObject({ thisTO: '', item: { scantime: '202702' } })
})

test('a saved reading that is corrected keeps the water that was added to it', async () => {
  const session = await open(copyMeterDetail, phone({ isShowMakeMeter: true }))
  session.entry.typeSupplement('-3') // it is added, never taken away
  for (const [reading, usage] of Object.entries({ 110: 13, 111: 14 })) {
    session.entry.checkNumber(reading)
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ byyl: usage, waterSupplement: 3 })
  }
})

test('what is added to a saved reading is saved with it', async () => {
  await change('A1', `finished = 1, thisTO = '110', byyl = 10, totolMeter = 1`)
  const session = await open(copyMeterDetail, phone({ isShowMakeMeter: true }))
  session.entry.typeExtraFee('2.5')
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ thisTO: '110', byyl: 10, extrateFee: '2.5' })
  const again = await open(copyMeterDetail, phone({ isShowMakeMeter: true }))
  again.entry.typeSupplement('3')
  expect(again.entry.unsavedNote).toBe('已保存的水量是 10')
  await again.saveCopyMeter()
  const added = { waterSupplement: 3, extrateFee: '2.5' }
  expect(await stored('A1')).toMatchObject({ thisTO: '110', byyl: 13, ...added })
})

test('what was added to a saved reading is saved with it, also where its draft is without that', async () => {
  await change('A1', `finished = 1, thisTO = '110', byyl = 10, totolMeter = 1`)
  typedDraft('tb_task', await stored('A1')).keep({ extrateFee: '2.5' })
  const session = await open(copyMeterDetail, phone())
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ thisTO: '110', byyl: 10, extrateFee: '2.5' })
})

test('water that another screen has added counts until the reading is taken back', async () => {
  const hand = phone({ isShowMakeMeter: true })
  const general = await open(copyMeterDetail, hand)
  general.entry.typeSupplement('7')
  general.entry.checkNumber('110')
  await general.saveCopyMeter()
  const session = await open(meterDetail, hand)
  expect(session).toMatchObject({
    state: { thisTO: '110', usedWater: 17 },
    entry: { figures: '110−100 + 补充水量 7' },
  })
  await session.saved.cancleCopyMeter()
  expect(await stored('A1')).toMatchObject({ finished: 0, waterSupplement: 0 })
})

test('water beside the meter counts only while its field is shown', async () => {
  const shown = phone({ isShowMakeMeter: true })
  ;(await open(nembra, shown)).entry.typeSupplement('7')
  const session = await open(nembra, phone())
  session.entry.checkNumber('120')
  expect(session.state.usedWater).toBe(20)
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ byyl: 20, waterSupplement: 0 })
})

test('a reading that is typed with decimals is saved without them', async () => {
  const session = await open(copyMeterDetail, phone())
  for (const key of '130.5') session.entry.checkNumber(session.state.thisTO + key)
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ thisTO: '130', byyl: 30 })
})

test('a memo that was cleared stays away', async () => {
  await change('A1', `copyId = '7', preMemoInfo = '狗'`)
  await change('A2', `copyId = '8', memoInfo = '井盖'`)
  const session = await open(copyMeterDetail, phone())
  session.entry.typeMemo('')
  await session.walk.goRight()
  session.entry.typeMemo('')
  await session.walk.goLeft()
  expect(session.state.memoInfo).toBe('')
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect(session.state.memoInfo).toBe('')
  await session.walk.goRight()
  expect([await stored('A1'), await stored('A2')]).toMatchObject([
    { memoInfo: '' },
    { memoInfo: '' },
  ])
})

test('where nobody can read the dial the usage is typed, and the reading follows', async () => {
  const entry = { ...copyMeterDetail.entry, typedUsage: unreadable }
  const hand = phone({ isShowMakeMeter: true })
  const left = await open({ ...copyMeterDetail, entry }, hand)
  left.entry.checkNumber('110')
  await setUsertype(left, { pam: '4', pav: '埋压' })
  expect(left.state).toMatchObject({ thisTO: '', usedWater: undefined })
  left.entry.thisTONumber('19')
  const session = await open({ ...copyMeterDetail, entry }, hand)
  for (const typed of ['192', '20']) session.entry.typeByKeypad(typed)
  session.entry.typeSupplement('3')
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ thisTO: '117', byyl: 20, waterSupplement: 3 })
})

test('once the dial can be read again, the reading takes the place of the one that followed from a usage', async () => {
  const entry = { ...copyMeterDetail.entry, typedUsage: unreadable }
  const session = await open({ ...copyMeterDetail, entry }, phone())
  await setUsertype(session, { pam: '4', pav: '埋压' })
  session.entry.thisTONumber('20')
  await setUsertype(session, { pam: '1', pav: '正常' })
  expect(session.state.thisTO).toBe('120')
  session.entry.typeByKeypad('1201')
  expect(session.state.thisTO).toBe('1')
})

test('a reading needs the photo that it could only be saved with', async () => {
  const needs = async () => (await open(copyMeterDetail, phone())).entry.needsPhoto
  await change('A1', 'isphoto = 1, thisTO = 110, byyl = 10')
  expect(await needs()).toBe(false)
  await change('A1', 'finished = 1')
  expect(await needs()).toBe(true)
  await change('A1', 'isphoto = 0')
  expect(await needs()).toBe(false)
})

test('a photo gives the reading where the reader has switched that on', async () => {
  const session = await open(copyMeterDetail, phone({ Identify: true }))
  await session.camera.showCamera()
  expect(session.state).toMatchObject({ isphotoflag: true, thisTO: '123', usedWater: 23 })
  for (const typed of ['1231', '12', '124']) session.entry.typeByKeypad(typed)
  for (const each of [session, await open(copyMeterDetail, phone({ Identify: true }))]) {
    await each.camera.showCamera()
    expect(each.state.thisTO).toBe('124')
  }
  await session.saveCopyMeter()
  await session.camera.showCamera()
  expect(await unsavedFigures('tb_task')).toEqual([])
})

test('nothing is typed over a saved reading that the screen shows as it is', async () => {
  const session = await open(lantero, phone())
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.camera.scanMeter()
  expect(await unsavedFigures('tb_task')).toEqual([])
})

describe('a reading that came with the customer', () => {
  const keys = (session: ReadingSession, digits: string) => {
    for (const digit of digits) session.entry.typeByKeypad(session.state.thisTO + digit)
  }
  const shorten = (session: ReadingSession) =>
    session.entry.typeByKeypad(session.state.thisTO.slice(0, -1))

  test.each<[string, (session: ReadingSession) => unknown, string]>([
    ['gives way to the one that is typed', (session) => keys(session, '1585'), '1585'],
    [
      'gives way once, also if a photo is taken meanwhile',
      async (session) => {
        keys(session, '16')
        await session.camera.showCamera()
        await session.toGetItem()
        keys(session, '0')
      },
      '160',
    ],
    [
      'goes as a whole if it is deleted',
      (session) => {
        shorten(session)
        keys(session, '160')
      },
      '160',
    ],
  ])('%s', async (_, type, typed) => {
    await change('A1', `thisTO = '158', finished = 1, byyl = 58`)
    const session = await open(meterDetail, phone())
    await type(session)
    expect(session.state.thisTO).toBe(typed)
  })

  test.each([usual, { ...usual, entry: { ...usual.entry, startsWithStored: true } }])(
    'also gives way after a save, at the end of the book, and if it was typed and left',
    async (profile) => {
      for (const each of ['A2', 'A3', 'A4']) await change(each, 'finished = 1')
      const session = await open(profile, phone({ isAutoCopyMeter: true }))
      for (const figure of ['158', '160']) {
        keys(session, figure)
        await session.saveCopyMeter()
        expect(await stored('A1')).toMatchObject({ thisTO: figure })
      }
      keys(session, '161')
      const again = await open(profile, phone())
      keys(again, '162')
      expect(again.state.thisTO).toBe('162')
    },
  )

  test.each([usual, lantero])(
    'gives way once, also while it is still being saved',
    async (profile) => {
      const hand = phone()
      const [position, fee] = [deferred<true>(), deferred<string>()]
      hand.services.position.allowed = () => position.promise
      const counts = vi.spyOn(hand.services, 'fee').mockReturnValue(fee.promise)
      const session = await open({ ...profile, gates: [positionAllowed] }, hand)
      keys(session, '158')
      const save = session.saveCopyMeter()
      keys(session, '1')
      position.resolve(true)
      await vi.waitFor(() => expect(counts).toHaveBeenCalled())
      keys(session, '58')
      fee.resolve('')
      await save
      // A digit was missing.
      keys(session, '0')
      expect(session).toMatchObject({ state: { thisTO: '1580' }, entry: { isUnsaved: true } })
    },
  )

  test('goes on where its save is refused', async () => {
    const session = await open(usual, phone())
    keys(session, '15')
    await session.saveCopyMeter()
    keys(session, '8')
    expect(session.state.thisTO).toBe('158')
  })
})

describe('a saved reading that the screen shows as it is', () => {
  test('is open while another figure waits over it, until that is saved', async () => {
    await change('A1', `finished = 1, thisTO = '110', byyl = 10`)
    typedDraft('tb_task', first).keep({ thisTO: '11' })
    const session = await open(lantero, phone())
    expect(session.entry).toMatchObject({ locked: false, unsavedNote: '已保存的是 110' })
    for (const typed of ['110', '1109', '111']) {
      session.entry.typeByKeypad(typed)
      await session.toGetItem()
    }
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ thisTO: '111', byyl: 11 })
    expect(session).toMatchObject({ entry: { locked: true }, state: { usedWater: 11 } })
    expect(await unsavedFigures('tb_task')).toEqual([])
  })

  test('stays open at the end of the book, with a memo that is added to it', async () => {
    for (const each of ['A2', 'A3', 'A4']) await change(each, 'finished = 1')
    ;(await open(lantero, phone())).entry.checkNumber('110')
    const session = await open(lantero, phone({ isAutoCopyMeter: true }))
    expect(session.entry.unsavedNote).toBe('上次录入，还没有保存')
    await session.saveCopyMeter()
    expect(session.entry).toMatchObject({ locked: false, unsavedNote: '' })
    session.entry.typeMemo('狗')
    await session.walk.leave()
    expect(await stored('A1')).toMatchObject({ thisTO: '110', memoInfo: '狗' })
    expect((await open(lantero, phone())).entry.locked).toBe(true)
    session.entry.checkNumber('')
    expect(await unsavedFigures('tb_task')).toEqual([])
    session.entry.checkNumber('111')
    expect((await open(lantero, phone())).entry.unsavedNote).toBe('已保存的是 110')
  })

  test.each([lantero, copyMeterDetail, meterDetail])(
    "is closed if it is a colleague's",
    async (profile) => {
      storage.set('userno', '1001')
      await change('A1', `finished = 1, thisTO = '110', byyl = 10, copyUser = '1002'`)
      typedDraft('tb_task', first).keep({ thisTO: '111' })
      const session = await open(profile, phone())
      session.entry.checkNumber('112')
      expect(session.entry).toMatchObject({ locked: true, unsavedNote: '' })
      expect(session.state.usedWater ?? 10).toBe(10)
      await session.walk.goRight()
      expect(session.state.item?.clientId).not.toBe('A1')
      expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: '111' }])
    },
  )
})

test('a saved usage that turns out to be wrong goes out until it is saved anew', async () => {
  const hand = phone()
  await change('A1', `finished = 1, thisTO = '114', byyl = 14, checkManner = '1'`)
  const session = await open(meterDetail, hand)
  expect(session.entry.unsavedNote).toBe('')
  await change('A1', `userState = '02:换表', changewater = 100`)
  await session.refrehDate()
  expect(session.state.usedWater).toBe(114)
  expect(session.entry.unsavedNote).toBe('已保存的水量是 14')
  await hand.services.outbox(meterDetail.upload).send()
  expect(hand.received).toMatchObject([{ thisTo: '114' }])
  expect((await open(meterDetail, hand)).state.usedWater).toBe(14)
})

describe('the Dudeduvedu screen', () => {
  const withMethods = () => {
    const hand = phone()
    const codes = async () => ({
      ...(await hand.services.codes()),
      checkManner: [
        { pam: '01', pav: '人工' },
        { pam: '02', pav: '远传核对' },
      ],
    })
    return { ...hand, services: { ...hand.services, codes } }
  }

  test('keeps the chosen method at once, for the customer whom it was chosen for', async () => {
    const session = await open(dudeduvedu, withMethods())
    const kept = session.entry.getType('02')
    await session.walk.goRight()
    await kept
    expect(session.state).toMatchObject({ item: { clientId: 'A3' }, checkManner: '' })
    expect(await stored('A1')).toMatchObject({ checkManner: '02:远传核对', finished: 0 })
    const again = await open(dudeduvedu, withMethods())
    expect(again.state.checkManner).toBe('02')
    await again.entry.getType('01')
    again.entry.checkNumber('110')
    await again.entry.getType('02')
    expect((await open(dudeduvedu, withMethods())).state.checkManner).toBe('02')
  })

  test('shows the fee while the reader types, and offers to fetch missing prices once', async () => {
    const hand = phone()
    const session = await open(dudeduvedu, hand)
    const fee = async (typed: string) => {
      session.entry.checkNumber(typed)
      await new Promise((resolve) => setTimeout(resolve))
      return session.state.thisWaterFee
    }
    expect([await fee('110'), await fee('11')]).toEqual(['30.00', ''])

    const price = vi.spyOn(hand.services, 'fee').mockResolvedValue(undefined as never)
    hand.services.renewPrices.mockImplementation(async () => {
      price.mockResolvedValue('31.00')
      return true
    })
    expect([await fee('110'), await fee('1100')]).toEqual(['31.00', '31.00'])
    expect(hand.said).toEqual(['检测计算水费异常，是否刷新算法?'])
  })
})

describe('a number that was typed and left', () => {
  const swipe = { savesTyped: true }
  const profile: ReadingProfile = {
    ...copyMeterDetail,
    walk: { ...copyMeterDetail.walk, swipe },
  }

  test.each<[string, (session: ReadingSession) => Promise<void>, string]>([
    ['an arrow', (session) => session.walk.goRight(), ''],
    ['a swipe', (session) => session.walk.swipe('forward', 200), ''],
    ['the save key', (session) => session.saveCopyMeter(), '110'],
  ])('comes back unsaved, and %s leaves it %s', async (_, act, saved) => {
    const left = await open(profile, phone())
    left.entry.checkNumber('110')
    const session = await open(profile, phone())
    expect(session).toMatchObject({ entry: { isUnsaved: true }, state: { thisTO: '110' } })
    expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: '110' }])
    await act(session)
    expect(text((await stored('A1')).thisTO)).toBe(saved)
    expect(await unsavedFigures('tb_task')).toHaveLength(saved ? 0 : 1)
  })

  test('is neither sent nor printed for the one that was saved', async () => {
    const hand = phone()
    const session = await open(copyMeterDetail, hand)
    session.entry.checkNumber('110')
    await session.saveCopyMeter()
    session.entry.checkNumber('111')
    expect(session.entry.isUnsaved).toBe(true)
    await session.saved.printFun()
    expect(hand.said).toEqual(['本期行至未保存，请先保存'])
    expect(hand.server).not.toHaveBeenCalled()
  })

  test('is nothing new where it is the saved one', async () => {
    await change('A1', `finished = 1, thisTO = '110', byyl = 10`)
    ;(await open(copyMeterDetail, phone())).entry.checkNumber('110')
    const { state, entry } = await open(copyMeterDetail, phone())
    expect([state.thisTO, entry.unsavedNote]).toEqual(['110', ''])
  })

  test.each(['tb_task_fh', 'tb_task_fc'] as const)('waits for a task of %s, too', async (table) => {
    const tasks = ['7', '8'].map((extendId) => ({ ...first, extendId }))
    await insertSql(table, Object.keys(tasks[0]).join(), tasks)
    const again = { ...usual, upload: { ...usual.upload, table } }
    const left = await open(again, phone(), { extendId: '8' })
    left.entry.checkNumber('110')
    const typed = async (extendId: string) =>
      (await open(again, phone(), { extendId })).state.thisTO
    expect([await typed('7'), await typed('8')]).toEqual(['', '110'])
  })
})
