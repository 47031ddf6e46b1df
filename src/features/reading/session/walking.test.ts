import { beforeEach, describe, expect, test, vi } from 'vitest'
import { change, downloadBook, holdServer, open, stored, usual } from './openBook.fake'
import { phone } from '../phone/services.fake'
import { copyMeterDetail } from '../profiles/copyMeterDetail'

beforeEach(downloadBook)

test.each([
  ['110', 'A3', 1],
  ['90', 'A1', 0],
])('an arrow that is tapped while %s is saved leads to %s', async (typed, clientId, finished) => {
  const session = await open(usual, phone())
  session.entry.checkNumber(typed)
  const saving = session.saveCopyMeter()
  await session.walk.goRight()
  await saving
  expect(session.state.item?.clientId).toBe(clientId)
  expect(await stored('A1')).toMatchObject({ finished })
})

test.each(['', '110'])(
  'a key that is tapped while the phone still reads the customer waits: typed "%s"',
  async (typed) => {
    const session = await open(usual, phone())
    session.entry.checkNumber(typed)
    const reading = session.toGetItem()
    await (typed ? session.saveCopyMeter() : session.walk.goRight())
    await reading
    expect(session.state.item?.clientId).toBe(typed ? 'A1' : 'A3')
    expect(await stored('A1')).toMatchObject({ finished: typed ? 1 : 0 })
  },
)

test('two quick taps on an arrow save the reading and stop at the next customer', async () => {
  const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }))
  session.entry.checkNumber('110')
  await session.walk.goRight()
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A2')
})

test('an arrow that is tapped during a save passes over nobody, however long the server takes', async () => {
  const hand = phone({ isAutoCopyMeter: true, isUploadCopyMeter: true })
  const upload = { ...copyMeterDetail.upload, waits: '正在上传' }
  const session = await open({ ...copyMeterDetail, upload }, hand)
  const server = holdServer(hand)
  session.entry.checkNumber('110')
  const saving = session.saveCopyMeter()
  await session.walk.goRight()
  await vi.waitFor(() => expect(hand.server).toHaveBeenCalled())
  const later = performance.now() + 2000
  const clock = vi.spyOn(performance, 'now').mockReturnValue(later)
  server.answer()
  await saving
  clock.mockRestore()
  expect(session.state.item?.clientId).toBe('A2')
})

test('an arrow passes over the customer whom the save key has just brought up', async () => {
  const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }))
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A3')
})

test('the arrows go on when the phone puts its clock back after a save', async () => {
  const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }))
  session.entry.checkNumber('110')
  await session.walk.goRight()
  vi.useFakeTimers({ now: Date.now() - 3_600_000, toFake: ['Date'] })
  const later = performance.now() + 2000
  vi.spyOn(performance, 'now').mockReturnValue(later)
  await session.walk.goRight()
  vi.useRealTimers()
  vi.restoreAllMocks()
  expect(session.state.item?.clientId).toBe('A3')
})

test('an arrow saves a typed reading, and walks on once it is saved', async () => {
  const session = await open(copyMeterDetail, phone())
  session.entry.checkNumber('110')
  await session.walk.goRight()
  expect(session.state.item).toMatchObject({ clientId: 'A1', finished: 1 })
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A2')
})

test.each([
  ['', copyMeterDetail],
  ['110', { ...copyMeterDetail, entry: { ...copyMeterDetail.entry, startsWithStored: true } }],
])(
  'who types over the reading that he has just saved is asked whom he means, and finds "%s" if not this one',
  async (thisTO, profile) => {
    const hand = phone()
    const { ask } = hand.services.screen
    const session = await open(profile, hand)
    const save = (figure: string) => {
      session.entry.checkNumber(figure)
      return session.saveCopyMeter()
    }
    await save('110')
    ask.mockResolvedValueOnce(false)
    await save('119')
    expect(ask.mock.lastCall![0].text).toBe('A1已保存110，改为119吗？')
    expect(session.state).toMatchObject({ thisTO, isGiven: true })
    // A check stops this one: he has said by then whom he means.
    await save('90')
    expect(await stored('A1')).toMatchObject({ thisTO: '110' })
    await save('111')
    expect(ask).toHaveBeenCalledTimes(2)
    ask.mockImplementationOnce(async () => {
      session.entry.checkNumber('113')
      return true
    })
    await save('112')
    expect(await stored('A1')).toMatchObject({ thisTO: '112' })
    for (const customer of ['A2', 'A1']) await session.find(customer)
    expect(session.state.thisTO).toBe('113')
    await session.saveCopyMeter()
    expect(ask).toHaveBeenCalledTimes(3)
    expect(await stored('A1')).toMatchObject({ thisTO: '113' })
  },
)

test('that question names the meter of a customer who has several', async () => {
  for (const each of ['A1', 'A2']) await change(each, `clientName = '陆长江', meterNo = 'M${each}'`)
  const hand = phone()
  const session = await open(copyMeterDetail, hand)
  for (const figure of ['110', '119']) {
    session.entry.checkNumber(figure)
    await session.saveCopyMeter()
  }
  expect(hand.said).toContain('陆长江（表身号MA1）已保存110，改为119吗？')
})

test('a reading that the server takes while its reader is asked stands', async () => {
  const hand = phone({ isUploadCopyMeter: true })
  const { answer } = holdServer(hand)
  const session = await open(copyMeterDetail, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await vi.waitFor(() => expect(hand.server).toHaveBeenCalled())
  // A check would stop this one.
  session.entry.checkNumber('90')
  hand.services.screen.ask.mockImplementation(async () => {
    answer()
    await session.settled()
    return true
  })
  hand.said.length = 0
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['A1的抄表数据已上传，没有保存本期行至90（已上传的是110）'])
  expect(await stored('A1')).toMatchObject({ thisTO: '110', isupload: 1 })
})

test('leaving a customer keeps the memo; absent memos stay absent', async () => {
  await change('A2', `memoInfo = 'undefined', preMemoInfo = 'a\\b (c)'`)
  const session = await open(copyMeterDetail, phone())
  session.entry.typeMemo('井/盖;')
  await session.walk.goRight()
  expect(session.state.memoInfo).toBe('a\\b c')
  await session.walk.goRight()
  expect([await stored('A1'), await stored('A2')]).toMatchObject([
    { memoInfo: '井盖' },
    { memoInfo: 'ab c' },
  ])
})

test('a customer of another book is found by his number, and the arrows walk his book', async () => {
  await change('A3', `sheetNo = 'S2'`)
  await change('A4', `sheetNo = 'S2'`)
  const hand = phone()
  const session = await open(usual, hand)
  await session.find('X')
  expect(session.state.item?.clientId).toBe('A1')
  await session.find('A3')
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A4')
  expect(hand.said).toEqual(['未查找到数据', '下一户'])
})

describe('a swipe', () => {
  const timed = { longerThan: 150, shorterThan: 300, setting: 'showS', savesTyped: true } as const
  test.each([
    ['walks', {}, true, '', 5, 'A2'],
    ['saves a typed reading', timed, false, '110', 200, 'saved'],
    ['waits for its setting', timed, false, '', 200, 'A1'],
    ['walks with its setting', timed, true, '', 200, 'A2'],
    ['was a touch', timed, true, '', 150, 'A1'],
    ['was slow', timed, true, '', 300, 'A1'],
  ])('%s', async (_, swipe, showS, typed, ms, outcome) => {
    const walk = { ...copyMeterDetail.walk, savesTyped: false, swipe }
    const session = await open({ ...copyMeterDetail, walk }, phone({ showS }))
    session.entry.checkNumber(typed)
    await session.walk.swipe('forward', ms)
    const saved = (await stored('A1')).finished === 1
    expect(saved ? 'saved' : session.state.item?.clientId).toBe(outcome)
  })
})

test('a book that other pages changed is read again before it counts as finished', async () => {
  const session = await open({ ...usual, walk: { ...usual.walk, order: 'number' } }, phone(), {
    tabtext: '已抄',
  })
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A1')
  await change('A3', 'finished = 1')
  await session.walk.goRight()
  expect(session.state.item?.clientId).toBe('A3')
})
