import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import type { CopyDataRecord } from '@/api/copy'
import type { Answer } from '@/engines/outbox'
import { createTable, insertSql, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import {
  change,
  customers,
  deferred,
  downloadBook,
  holdServer,
  open,
  photograph,
  stored,
} from './session/openBook.fake'
import { setUsertype } from './actions/changeCustomer'
import { phone } from './phone/services.fake'
import type { ReadingProfile } from './profile'
import { commonProfile } from './profiles/commonProfile'
import { copyMeterDetail } from './profiles/copyMeterDetail'
import { dudeduvedu } from './profiles/dudeduvedu'
import { unreadable } from './rules/rowTests'
import { lastUsage, thirdLastUsage } from './rules/reference'
import type { ReadingSession } from './session'
import { typed, lowerIsSavedWhereAllowed, notLower, usageWithin } from './rules/usualChecks'
import { typedReadings } from './session/unsaved'

const usual: ReadingProfile = {
  ...commonProfile,
  menu: [],
  reference: thirdLastUsage,
  checks: [
    typed,
    lowerIsSavedWhereAllowed,
    notLower,
    ...usageWithin({ from: 10, above: 1.5, below: 0.5 }),
  ],
}

const auto = { isAutoCopyMeter: true, isUploadCopyMeter: true }

beforeEach(downloadBook)

const [first] = customers.filter(({ clientId }) => clientId === 'A1')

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

describe('a day in the book', () => {
  test('every reading is saved, sent with its position, and the next unread customer comes up', async () => {
    const hand = phone(auto)
    const session = await open(copyMeterDetail, hand)
    for (const reading of ['110', '120.9', '130', '140']) {
      session.entry.checkNumber(reading)
      await session.saveCopyMeter()
    }
    await session.settled()
    const members = ({ clientId, thisTo, gpspoint }: CopyDataRecord) => [clientId, thisTo, gpspoint]
    expect(hand.received.map(members)).toEqual([
      ['A1', '110', '110.1,25.2'],
      ['A2', '120', '110.1,25.2'],
      ['A3', '130', '110.1,25.2'],
      ['A4', '140', '110.1,25.2'],
    ])
    expect(await stored('A2')).toMatchObject({ thisTO: '120', byyl: 20, finished: 1, isupload: 1 })
    expect(hand.said).toEqual(['该表册已抄表结束！'])
    expect(session.state.item).toMatchObject({ clientId: 'A4', finished: 1 })
  })

  test('five taps save once, and the arrows wait for the save', async () => {
    const hand = phone({ isAutoCopyMeter: true })
    const session = await open(usual, hand)
    session.entry.checkNumber('105')
    const taps = [
      ...Array.from({ length: 5 }, () => session.saveCopyMeter()),
      session.walk.goRight(),
      session.walk.goLeft(),
    ]
    session.entry.checkNumber('1059')
    session.entry.typeMemo('狗')
    await Promise.all(taps)
    expect(await stored('A1')).toMatchObject({ thisTO: '105', memoInfo: '狗' })
    expect(session.state.item?.clientId).toBe('A3') // the first in the order of the download
    expect(session.state).toMatchObject({ thisTO: '', usedWater: undefined, busy: false })
    expect(await selectSql('select clientId from tb_task where finished = 1')).toEqual([
      { clientId: 'A1' },
    ])
  })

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

  test('a question keeps the reading that it was asked about', async () => {
    const hand = phone()
    await change('A1', `lastWaterNum = '1,1,20'`)
    const session = await open(usual, hand)
    const { resolve: confirm, promise: confirmed } = deferred<boolean>()
    hand.services.screen.ask.mockImplementation(() => confirmed)
    session.entry.checkNumber('150')
    const saving = session.saveCopyMeter()
    await vi.waitFor(() => expect(hand.services.screen.ask).toHaveBeenCalled())
    session.entry.checkNumber('15')
    confirm(true)
    await saving
    expect(await stored('A1')).toMatchObject({ thisTO: '150', byyl: 50, sfje: '125.00' })
  })

  test('a declined question writes nothing', async () => {
    const hand = phone()
    await change('A1', `lastWaterNum = '1,1,20'`)
    hand.services.screen.ask.mockResolvedValue(false)
    const session = await open(usual, hand)
    session.entry.checkNumber('150')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ finished: 0, thisTO: null })
    expect(session.state.thisTO).toBe('150')
  })

  test('a forced photo opens the camera; the next save passes', async () => {
    const hand = phone()
    await change('A1', 'isphoto = 1')
    const session = await open(copyMeterDetail, hand)
    session.entry.checkNumber('110')
    await session.saveCopyMeter()
    expect(hand.services.photos.take).toHaveBeenCalledOnce()
    expect((await stored('A1')).finished).toBe(0)
    await session.saveCopyMeter()
    expect((await stored('A1')).finished).toBe(1)
  })
})

describe('nothing is lost between the phone and the server', () => {
  const uploads = { isUploadCopyMeter: true }

  /** The reading of A1 is on its way, and its server silent. */
  async function underWay(hand = phone(uploads)) {
    const session = await open(usual, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await vi.waitFor(() => expect(hand.server).toHaveBeenCalled())
    return session
  }

  test.each([
    ['took it', [], { finished: 1, isupload: 1, thisTO: '105' }, '抄表数据已上传，不能取消'],
    ['refused it', ['A1'], { finished: 0, isupload: 0, thisTO: '' }, '取消抄表成功'],
  ])('a reading cancelled on its way waits for the server, which %s', async (...row) => {
    const [, refused, left, words] = row
    const hand = phone(uploads)
    const { resolve: answer, promise } = deferred<Answer>()
    hand.server.mockReturnValueOnce(promise)
    const session = await underWay(hand)
    const cancelled = session.saved.cancleCopyMeter()
    answer({ refused, message: '' })
    await cancelled
    await session.settled()
    expect(await stored('A1')).toMatchObject(left)
    expect(session.state.item).toMatchObject(left)
    expect(hand.said).toContain(words)
  })

  test('a reading without an answer is cancelled once the reader knows that it may count', async () => {
    const hand = phone(uploads)
    hand.server.mockRejectedValueOnce(new Error())
    const session = await underWay(hand)
    await session.settled()
    const confirm = vi.spyOn(hand.services.screen, 'confirm').mockResolvedValueOnce(false)
    await session.saved.cancleCopyMeter()
    expect(await stored('A1')).toMatchObject({ finished: 1 })
    await session.saved.cancleCopyMeter()
    expect(confirm).toHaveBeenCalledWith(expect.stringContaining('没有收到服务器的答复'))
    expect(await stored('A1')).toMatchObject({ finished: 0 })
  })

  test('who cancels a reading while the server is silent can go on, and it stands', async () => {
    const hand = phone(uploads)
    const server = holdServer(hand)
    const session = await underWay(hand)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const cancelled = session.saved.cancleCopyMeter()
    await vi.advanceTimersByTimeAsync(300)
    await vi.advanceTimersByTimeAsync(10_000)
    await cancelled
    expect(hand.said.at(-1)).toContain('暂时不能取消抄表')
    hand.server.mockResolvedValue({ refused: 'all', message: '' })
    server.answer()
    await session.settled()
    expect(await stored('A1')).toMatchObject({ finished: 1, thisTO: '105' })
  })

  test.each([
    ['the office knows better', [{ preTo: '106', lastWaterNum: 6 }], { preTo: '106' }],
    [
      'the office is behind',
      [{ preTo: '100' }],
      { preTo: '105', preCopyDate: '2026-03-01 08:00:00' },
    ],
    ['no answer', [], { preTo: '105', preCopyDate: '2026-03-01 08:00:00' }],
  ])('the task of a new period counts from the reading that it waited for: %s', async (...row) => {
    const [, records, counted] = row
    const hand = phone(uploads)
    const next = { ...first, copyId: '8', scantime: '202604' }
    await insertSql('tb_task_next', Object.keys(next).join(), [next])
    hand.tasks.mockResolvedValue({ code: 200, data: records.map((each) => ({ ...next, ...each })) })
    const session = await underWay(hand)
    await session.settled()
    expect(session.state).toMatchObject({ thisTO: '', item: { ...counted, finished: 0 } })
    session.entry.checkNumber('110')
    expect(session.state.usedWater).toBe(110 - Number(counted.preTo))
  })

  test("the reader's next task counts from a colleague's late reading, too", async () => {
    await change('A1', `copyId = 7, scantime = '202603', copyUser = '1002'`)
    const next = { ...first, copyId: '8', scantime: '202604', copyUser: '1001' }
    await insertSql('tb_task', Object.keys(next).join(), [next])
    const session = await open(usual, phone(uploads), { copyId: '7' })
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await session.settled()
    const tasks = await selectSql(`select copyId, preTo from tb_task where clientId = 'A1'`)
    expect(tasks).toEqual([
      { copyId: 7, preTo: '100' },
      { copyId: 8, preTo: '105' },
    ])
  })

  test('a meter is saved in its own task when its customer has another one, too', async () => {
    await change('A1', 'copyId = 1')
    await insertSql('tb_task', `${Object.keys(first).join()},copyId`, [{ ...first, copyId: 2 }])
    const session = await open(usual, phone(), { copyId: '2' })
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    expect(await selectSql('select copyId from tb_task where finished = 1')).toEqual([
      { copyId: 2 },
    ])
  })

  test('a photo that joins the row while it is sent goes out at once, too', async () => {
    const hand = phone(uploads)
    const held = holdServer(hand)
    const session = await underWay(hand)
    await change('A1', `PhotoFile = 'late.jpg'`)
    held.answer()
    await session.settled()
    expect(hand.received.map(({ photoFile }) => photoFile)).toEqual(['', 'late.jpg'])
    expect(await stored('A1')).toMatchObject({ isupload: 1 })
  })

  test('what the server has is never overwritten: the reader sees what was sent', async () => {
    const session = await open(usual, phone())
    await change('A1', `finished = 1, isupload = 1, thisTO = '111'`)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ thisTO: '111', isupload: 1 })
    expect(session.state.item).toMatchObject({ thisTO: '111', finished: 1 })
    await session.saved.cancleCopyMeter()
    expect((await stored('A1')).finished).toBe(1)
  })

  test('a row whose upload flag the server left out is sent later', async () => {
    await change('A1', `isupload = 'undefined'`)
    const session = await open(usual, phone())
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0 })
  })

  test.each([
    ['refused', 'all' as const, '户号不存在'],
    ['refused by name', ['A1'], '户号不存在'],
    ['refused by name, without a word', ['A1'], ''],
  ])('%s: the reader is told whose it was', async (_how, refused, message) => {
    const hand = phone(uploads)
    hand.server.mockResolvedValue({ refused, message })
    const session = await underWay(hand)
    await session.settled()
    expect(hand.said).toEqual(['抄表成功', '上传抄表失败，户号：A1'])
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0 })
  })

  test('a position belongs to the reading that it was taken for', async () => {
    const hand = phone()
    const { resolve: found, promise: point } = deferred<string>()
    hand.services.position.freshPoint.mockReturnValueOnce(point).mockResolvedValueOnce('')
    await change('A2', `basicgpspoint = '1,1'`)
    const session = await open(copyMeterDetail, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await session.walk.goRight()
    session.entry.checkNumber('106')
    await session.saveCopyMeter()
    found('7,7')
    await session.settled()
    expect(await stored('A1')).toMatchObject({ gpspoint: '7,7', basicgpspoint: '7,7' })
    expect(await stored('A2')).toMatchObject({ gpspoint: null, basicgpspoint: '1,1' })
  })

  test.each([
    ['without a fix', true, '9,9'],
    ['without a network', false, '110,25'],
  ])("%s no meter gets another one's place for good", async (_, findable, gpspoint) => {
    const hand = phone()
    hand.services.position.freshPoint.mockResolvedValue('')
    vi.spyOn(hand.services.position, 'findable').mockReturnValue(findable as true)
    await change('A1', `gpspoint = '9,9'`)
    const session = await open(copyMeterDetail, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await session.settled()
    expect(await stored('A1')).toMatchObject({ gpspoint, basicgpspoint: null })
  })

  test('a position that comes too late sends no reading twice', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const hand = phone(uploads)
    hand.services.position.freshPoint.mockImplementation(
      (limit) => new Promise((found) => setTimeout(found, limit + 5, '7,7')),
    )
    const session = await open(usual, hand)
    session.entry.checkNumber('105')
    await session.saveCopyMeter()
    await vi.advanceTimersByTimeAsync(11_000)
    await session.settled()
    expect(hand.received).toHaveLength(1)
    expect(await stored('A1')).toMatchObject({ isupload: 1 })
  })
})

describe('the general screen', () => {
  test('names the photos of this customer only, by kind', async () => {
    await photograph('A1', 'dial.jpg')
    await photograph('A1', 'place.jpg', 'bwtp')
    await photograph('A2', 'other.jpg')
    await change('A2', `basicpicno = 'old.jpg'`)
    const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }))
    for (const reading of ['110', '120']) {
      session.entry.checkNumber(reading)
      await session.saveCopyMeter()
    }
    expect(await stored('A1')).toMatchObject({ PhotoFile: 'dial.jpg', basicpicno: 'place.jpg' })
    expect(await stored('A2')).toMatchObject({ PhotoFile: 'other.jpg', basicpicno: 'old.jpg' })
  })

  test('a saved reading that is corrected keeps the water that was added to it', async () => {
    const session = await open(copyMeterDetail, phone())
    session.entry.typeSupplement('-3') // it is added, never taken away
    for (const [reading, usage] of Object.entries({ 110: 13, 111: 14 })) {
      session.entry.checkNumber(reading)
      await session.saveCopyMeter()
      expect(await stored('A1')).toMatchObject({ byyl: usage, waterSupplement: 3 })
    }
  })

  test('a reading that is typed with decimals is saved without them', async () => {
    const session = await open(copyMeterDetail, phone())
    for (const key of '130.5') session.entry.checkNumber(session.state.thisTO + key)
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ thisTO: '130', byyl: 30 })
  })

  test('two quick taps on an arrow save the reading and stop at the next customer', async () => {
    const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }))
    session.entry.checkNumber('110')
    await session.walk.right()
    await session.walk.right()
    expect(session.state.item?.clientId).toBe('A2')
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

  test('an arrow saves a typed reading, and walks on once it is saved', async () => {
    const session = await open(copyMeterDetail, phone())
    session.entry.checkNumber('110')
    await session.walk.right()
    expect(session.state.item).toMatchObject({ clientId: 'A1', finished: 1 })
    await session.walk.right()
    expect(session.state.item?.clientId).toBe('A2')
  })

  test.each(['1', '2'])(
    'a save passes over who was read on the same day (order %s)',
    async (selectType) => {
      for (const clientId of ['A1', 'A2', 'A3'])
        await change(clientId, `preCopyDate = '2026-02-01'`)
      await change('A2', `finished = 1`)
      const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }), { selectType })
      session.entry.checkNumber('110')
      await session.saveCopyMeter()
      expect(session.state.item?.clientId).toBe('A3')
    },
  )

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
})

test('where nobody can read the dial the usage is typed, and the reading follows', async () => {
  const entry = { ...copyMeterDetail.entry, typedUsage: unreadable }
  const hand = phone()
  const session = await open({ ...copyMeterDetail, entry }, hand)
  session.entry.checkNumber('110')
  await setUsertype(session, { pam: '4', pav: '埋压' })
  expect(session.state).toMatchObject({ thisTO: '', usedWater: undefined })
  session.entry.thisTONumber('20')
  session.entry.typeSupplement('3')
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ thisTO: '117', byyl: 20, waterSupplement: 3 })
})

test('a declined question can mark the reading, and a last gate can stop one that passed the checks', async () => {
  let isNear = false
  const hand = phone()
  await change('A1', 'lastWaterNum = 10')
  const profile: ReadingProfile = {
    ...usual,
    reference: lastUsage,
    checks: usageWithin({
      from: 10,
      above: 1.5,
      below: 0.5,
      boundsIncluded: true,
      mark: 3,
      markStays: true,
    }),
    lastGates: [async () => isNear],
    liveFee: {},
    save: { photos: 'all', columns: ['ycbz'], own: ({ shownFee }) => ({ sfje: shownFee }) },
  }
  const session = await open(profile, hand)
  hand.services.screen.ask.mockResolvedValue(false)
  session.entry.checkNumber('115')
  await session.saveCopyMeter()
  session.entry.checkNumber('114')
  await session.saveCopyMeter()
  expect((await stored('A1')).finished).toBe(0)
  isNear = true
  await session.saveCopyMeter()
  expect(hand.services.screen.ask).toHaveBeenCalledOnce()
  expect(await stored('A1')).toMatchObject({ thisTO: '114', ycbz: 3, sfje: '42.00' })
})

test('the last gates know how a reading came through the checks', async () => {
  const met: unknown[] = []
  const session = await open(
    { ...usual, lastGates: [async ({ approved }) => met.push(approved) < 0] },
    phone(),
  )
  const save = async (typed: string, columns: string) => {
    await change('A1', columns)
    await session.refrehDate()
    session.entry.checkNumber(typed)
    await session.saveCopyMeter()
  }
  await save('105', `lastWaterNum = '1,1,1'`)
  await save('150', `lastWaterNum = '1,1,1'`)
  await save('50', `userState = '04:换表'`)
  expect(met).toEqual(['unasked', 'confirmed', 'atOnce'])
})

test('photos of earlier visits count where the utility lets them', async () => {
  await change('A1', 'isphoto = 1')
  await photograph('A1', 'last.jpg')
  const photo = { ...copyMeterDetail.photo, earlierCount: 'dial' } as const
  const session = await open({ ...copyMeterDetail, photo }, phone())
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect((await stored('A1')).finished).toBe(1)
})

test.each([
  ['dial', ['other'], { finished: 0 }],
  ['dial', ['other', 'own'], { finished: 1, PhotoFile: 'own' }],
  ['any', ['other'], { finished: 1, PhotoFile: '' }],
] as const)(
  "with '%s' the photos %j of two meters lead to %o",
  async (earlierCount, taken, row) => {
    const copyId = { own: 7, other: 8 }
    await change('A1', 'isphoto = 1, copyId = 7')
    for (const name of taken)
      await photograph('A1', name, 'zc', taskKey('tb_task', { ...first, copyId: copyId[name] }))
    const photo = { ...copyMeterDetail.photo, earlierCount }
    const session = await open({ ...copyMeterDetail, photo }, phone())
    session.entry.checkNumber('110')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject(row)
  },
)

test('an old photo of the review counts until the reader goes on', async () => {
  await photograph('A1', 'old')
  await photograph('A2', 'old')
  await change('A1', 'isphoto = 1')
  await change('A2', 'isphoto = 1')
  const photo = { ...copyMeterDetail.photo, earlierCount: 'any' } as const
  const session = await open({ ...copyMeterDetail, photo }, phone())
  await session.walk.goRight()
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect(await stored('A2')).toMatchObject({ finished: 0 })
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

test('the memo of a saved reading is kept by itself until the server has it', async () => {
  const hand = phone()
  const session = await open({ ...usual, memo: { ...usual.memo, afterReading: true } }, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.saved.keepMemo()
  session.entry.typeMemo('狗')
  await session.saved.keepMemo()
  expect(hand.said).toEqual(['抄表成功', '备注不能为空', '备注保存成功'])
  expect(await stored('A1')).toMatchObject({ memoInfo: '狗', thisTO: '110' })
})

test('a notice of the reading that was sent comes up though the next customer is there', async () => {
  const hand = phone(auto)
  const session = await open({ ...usual, after: { ...usual.after, notice: 'sent' } }, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  await session.settled()
  expect(session.state.item?.clientId).toBe('A3')
  expect(hand.services.notice).toHaveBeenCalledWith(expect.objectContaining({ clientId: 'A1' }))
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

test('a photo gives the reading where the reader has switched that on', async () => {
  const session = await open(copyMeterDetail, phone({ Identify: true }))
  await session.camera.showCamera()
  expect(session.state).toMatchObject({ isphotoflag: true, thisTO: '123', usedWater: 23 })
})

describe('the Dudeduvedu screen', () => {
  const withMethods = () => {
    const hand = phone()
    const codes = async () => ({
      ...(await hand.services.codes()),
      checkManner: [{ pam: '02', pav: '远传核对' }],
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

test('a save that the phone has no room for is told, and the reading stays in the field', async () => {
  const hand = phone({ isAutoCopyMeter: true })
  const session = await open(usual, hand)
  await createTable(`create trigger full before update on tb_task begin
    select raise(abort, 'database or disk is full'); end`)
  session.entry.checkNumber('105')
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['保存失败'])
  expect(session.state).toMatchObject({ thisTO: '105', busy: false, item: { clientId: 'A1' } })
})

test('a usage below 0 is asked about even where a lower reading is saved at once', async () => {
  await change('A1', `userState = '05:归零', oldTo = '90', newTO = '0'`)
  const hand = phone()
  hand.services.screen.ask.mockResolvedValueOnce(false)
  const session = await open(usual, hand)
  session.entry.checkNumber('5')
  expect(session.state).toMatchObject({ usedWater: -5, verdict: 'doubtful' })
  await session.saveCopyMeter()
  expect(await stored('A1')).toMatchObject({ finished: 0 })
  await session.saveCopyMeter()
  expect(hand.said).toContain('本期水量小于0！是否继续抄表？')
  expect(await stored('A1')).toMatchObject({ thisTO: '5', byyl: -5, finished: 1 })
})

test('a wrong clock is told before the first save of the day', async () => {
  const hand = phone()
  vi.spyOn(hand.services, 'clockIsOff').mockReturnValue(true as false)
  const session = await open(usual, hand)
  for (const reading of ['105', '106']) {
    session.entry.checkNumber(reading)
    await session.saveCopyMeter()
    await session.walk.goRight()
  }
  expect(hand.said.filter((each) => each.startsWith('手机时间不准'))).toHaveLength(1)
  expect(await stored('A1')).toMatchObject({ thisTO: '105' })
})

describe('a number that was typed and left', () => {
  const swipe = { savesTyped: true }
  const profile: ReadingProfile = {
    ...copyMeterDetail,
    walk: { ...copyMeterDetail.walk, swipe },
  }

  test.each<[string, (session: ReadingSession) => Promise<void>, string]>([
    ['an arrow', (session) => session.walk.right(), ''],
    ['a swipe', (session) => session.walk.swipe('forward', 200), ''],
    ['the save key', (session) => session.saveCopyMeter(), '110'],
  ])('comes back unsaved, and %s leaves it %s', async (_, act, saved) => {
    const left = await open(profile, phone())
    left.entry.checkNumber('110')
    const session = await open(profile, phone())
    expect(session).toMatchObject({ entry: { isUnsaved: true }, state: { thisTO: '110' } })
    expect([...typedReadings('tb_task').values()]).toEqual(['110'])
    await act(session)
    expect(text((await stored('A1')).thisTO)).toBe(saved)
    expect([...typedReadings('tb_task').values()]).toEqual(saved ? [] : ['110'])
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

test.each<[string, (session: ReadingSession) => Promise<void>]>([
  ['an arrow', (session) => session.walk.goRight()],
  ['the back key', (session) => session.walk.leave()],
])('a remark that is added to a saved reading stays with it: %s', async (_, leave) => {
  const profile = { ...usual, memo: { ...usual.memo, opened: 'own' } } as const
  const session = await open(profile, phone())
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  session.entry.typeMemo('门锁着')
  await leave(session)
  expect(await stored('A1')).toMatchObject({ memoInfo: '门锁着', thisTO: '110', finished: 1 })
})

test('a customer who is no longer on the phone is missing', async () => {
  const session = await open(usual, phone(), { clientId: 'X' })
  expect(session.state).toMatchObject({ missing: true, item: undefined })
})
