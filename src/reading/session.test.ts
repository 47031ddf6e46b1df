/*
 * Runs ReadingSession and the customer edits from end to end against an in-memory database and a
 * fake phone. Each test opens a session on a small book, types readings, saves or walks, and then
 * compares the stored rows, the session state and what the phone recorded in said and received.
 * The database is built anew before each test, so changes to rows don't leak. Uploads and
 * positions can outlive the save that began them, so tests that look at their results await
 * settled first. Gates hold a promise open where the order of two events matters.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import type { CopyDataRecord } from '@/api/copy'
import {
  createTable,
  createTables,
  insertSql,
  selectSql,
  together,
} from '@/common/sqllite_utils/sqlutil'
import { createStatement } from '@/common/sqllite_utils/schema'
import { useMemoryDatabase } from '@/platform/database.memory'
import { cancelDeFine, changeField, downloadDate, edits, guiDeFine, setUsertype } from './customer'
import { phone } from './phone.fake'
import type { ReadingProfile, ReadingQuery } from './profile'
import { copyMeterDetail } from './profiles/copyMeterDetail'
import { dudeduvedu } from './profiles/dudeduvedu'
import { meterDetail } from './profiles/meterDetail'
import { commonProfile } from './profiles/commonProfile'
import type { TaskRow } from './row'
import { unreadable } from './rules/meter'
import { typed, lowerIsSavedWhereAllowed, notLower, usageWithin } from './rules/usualChecks'
import { lastUsage, thirdLastUsage } from './rules/reference'
import { ReadingSession } from './session'

/**
 * A plain profile for tests that aren't about one particular screen. The customers below have no
 * lastWaterNum, so usageWithin has no reference until a test sets one: with '1,1,20' the third
 * entry gives 20, and usage above 30 raises a question.
 */
const template: ReadingProfile = {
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

/** A book of four customers, downloaded out of order. */
const customers = [3, 1, 2, 4].map((copyNo) => ({
  clientId: `A${copyNo}`,
  sheetNo: 'S1',
  copyNo,
  preTo: '100',
  preCopyDate: `2026-02-0${copyNo} 09:00:00`,
  userState: '01:正常',
  waterState: '01',
  waterPrice: '2.5',
  finished: 0,
  isupload: 0,
}))

// The rows go in as 3, 1, 2, 4, so rowid order differs from copyNo order. That difference lets a
// test tell a walk by download order, A1 to A3, from a walk by number, A1 to A2.
beforeEach(async () => {
  await useMemoryDatabase()
  await createTables()
  await createTable(createStatement('pht_record'))
  // The column list comes from the first customer alone, so all customers must have the same keys.
  await insertSql('tb_task', Object.keys(customers[0]).join(','), customers)
})

/**
 * Reads the row straight from the database and not from session state, so an expectation on it
 * proves what was written.
 */
const stored = async (clientId: string) =>
  (
    await selectSql<TaskRow>('select rowid, * from tb_task where clientId = ?', undefined, [
      clientId,
    ])
  )[0]
/**
 * columns goes into the statement as it stands, so text values need their own SQL quotes. The
 * session isn't told, which makes this stand in for a change by another page or a download.
 */
const change = (clientId: string, columns: string) =>
  together([{ sql: `update tb_task set ${columns} where clientId = ?`, values: [clientId] }])
/**
 * The type decides where the name ends up on saving: the general screen puts 'zc' into PhotoFile
 * and 'bwtp' into basicpicno.
 */
const photograph = (clientId: string, iname: string, type = 'zc') =>
  insertSql('pht_record', 'clientId,iname,type,imgtype', [
    { clientId, iname, type, imgtype: 'jpg' },
  ])

/**
 * Opens A1 of sheet S1 unless query, which is spread last, names another customer or adds a tab.
 */
async function open(
  profile: ReadingProfile,
  hand: ReturnType<typeof phone>,
  query: ReadingQuery = {},
) {
  const session = new ReadingSession(
    profile,
    { clientId: 'A1', sheetNo: 'S1', ...query },
    hand.services,
  )
  // The row has to be loaded before a test types, because usage is worked out from its preTo.
  await session.toGetItem()
  return session
}

/** A promise that the test settles. */
function gate<T = void>() {
  // The promise runs its executor at once, so open is assigned before gate returns; the
  // exclamation mark tells the type checker so.
  let open!: (value: T) => void
  const opened = new Promise<T>((resolve) => (open = resolve))
  return { open, opened }
}

/**
 * isAutoCopyMeter brings up the next customer after a save, and isUploadCopyMeter sends the
 * reading. Tests about one customer leave the first out so that the session stays where it is.
 */
const auto = { isAutoCopyMeter: true, isUploadCopyMeter: true }

// The typed reading was judged against preTo 100, but the new download says 105. The first save
// therefore writes nothing and shows the usage again as 110 - 105 = 5; the second save stores it.
test('a typed reading outlives a download that brings its customer anew', async () => {
  const hand = phone()
  const session = await open(template, hand)
  session.checkNumber('110')
  const [first] = customers.filter(({ clientId }) => clientId === 'A1')
  // Deleting and inserting gives A1 a new rowid, so one that was loaded earlier no longer leads to
  // the row.
  await together([
    { sql: `delete from tb_task where clientId = 'A1'` },
    { insert: 'tb_task', columns: Object.keys(first).join(), rows: [{ ...first, preTo: '105' }] },
  ])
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
    // Each reading lies above 100, giving usages of 10, 20, 30 and 40. The fraction of 120.9 is
    // cut off, not rounded, so 120 is stored and sent.
    for (const reading of ['110', '120.9', '130', '140']) {
      session.checkNumber(reading)
      await session.saveCopyMeter()
    }
    // Uploads run on after the saves return; without this wait received could still be short of
    // records.
    await session.settled()
    const members = ({ clientId, thisTo, gpspoint }: CopyDataRecord) => [clientId, thisTo, gpspoint]
    expect(hand.received.map(members)).toEqual([
      ['A1', '110', '110.1,25.2'],
      ['A2', '120', '110.1,25.2'],
      ['A3', '130', '110.1,25.2'],
      ['A4', '140', '110.1,25.2'],
    ])
    expect(await stored('A2')).toMatchObject({ thisTO: '120', byyl: 20, finished: 1, isupload: 1 })
    // After the fourth save no unread customer is left, so the session says that the book is done
    // and stays on A4.
    expect(hand.said).toEqual(['该表册已抄表结束！'])
    expect(session.state.item).toMatchObject({ clientId: 'A4', finished: 1 })
  })

  test('five taps save once, and the arrows wait for the save', async () => {
    const hand = phone({ isAutoCopyMeter: true })
    const session = await open(template, hand)
    session.checkNumber('105')
    // None of these calls is awaited here, so all seven overlap. One finished row at the end shows
    // that the repeated taps were not taken as saves of the next customer.
    const taps = [
      ...Array.from({ length: 5 }, () => session.saveCopyMeter()),
      session.goRight(),
      session.goLeft(),
    ]
    // Typed while the save is still running. The save keeps the 105 that it started with, and the
    // late digit must not turn up in the next customer's empty field.
    session.checkNumber('1059')
    await Promise.all(taps)
    expect((await stored('A1')).thisTO).toBe('105')
    expect(session.state.item?.clientId).toBe('A3') // the first in the order of the download
    expect(session.state).toMatchObject({ thisTO: '', usedWater: undefined, busy: false })
    expect(await selectSql('select clientId from tb_task where finished = 1')).toEqual([
      { clientId: 'A1' },
    ])
  })

  test('a question keeps the reading that it was asked about', async () => {
    const hand = phone()
    // The third entry, 20, is the reference. Reading 150 means a usage of 50, which is above 20 *
    // 1.5 = 30, so the save has to ask.
    await change('A1', `lastWaterNum = '1,1,20'`)
    const session = await open(template, hand)
    const { open: confirm, opened: confirmed } = gate<boolean>()
    hand.services.screen.ask.mockImplementation(() => confirmed)
    session.checkNumber('150')
    const saving = session.saveCopyMeter()
    // Typing may only go on once the question is open; earlier, the new text could still be the
    // one that the save picks up.
    await vi.waitFor(() => expect(hand.services.screen.ask).toHaveBeenCalled())
    session.checkNumber('15')
    confirm(true)
    await saving
    // The usage is 150 - 100 = 50 and the amount 50 * 2.5 = 125.00, both from the reading asked
    // about and not from the 15 typed since.
    expect(await stored('A1')).toMatchObject({ thisTO: '150', byyl: 50, sfje: '125.00' })
  })

  test('a declined question writes nothing', async () => {
    const hand = phone()
    await change('A1', `lastWaterNum = '1,1,20'`)
    hand.services.screen.ask.mockResolvedValue(false)
    const session = await open(template, hand)
    session.checkNumber('150')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ finished: 0, thisTO: null })
    // The reading stays in the field, so the reader can correct it without typing it again.
    expect(session.state.thisTO).toBe('150')
  })

  test('a forced photo opens the camera; the next save passes', async () => {
    const hand = phone()
    await change('A1', 'isphoto = 1')
    const session = await open(copyMeterDetail, hand)
    session.checkNumber('110')
    // This save ends at the camera and writes nothing; the reader has to save once more after the
    // photo.
    await session.saveCopyMeter()
    expect(hand.services.photos.take).toHaveBeenCalledOnce()
    expect((await stored('A1')).finished).toBe(0)
    await session.saveCopyMeter()
    expect((await stored('A1')).finished).toBe(1)
  })
})

describe('nothing is lost between the phone and the server', () => {
  /** Holds the upload until the test has disturbed it. */
  async function disturbed(disturb: (session: ReadingSession) => Promise<void>) {
    // Without isAutoCopyMeter the session stays on A1, so disturb acts on the very reading that is
    // under way.
    const hand = phone({ isUploadCopyMeter: true })
    const { open: goOn, opened: wentOn } = gate()
    // The fake's own behaviour is fetched before it is overridden, so that the held call can still
    // hand its rows on and have them recorded in received.
    const send = hand.services.upload.send.getMockImplementation()!
    // Only the first upload is held. A second one, as after a reading taken again, goes straight
    // through.
    hand.services.upload.send.mockImplementationOnce(async (form, rows) => {
      await wentOn
      return send(form, rows)
    })
    const session = await open(template, hand)
    session.checkNumber('105')
    await session.saveCopyMeter()
    // The save returns before the upload is answered. Waiting for the call makes sure that the
    // rows to send were already picked when the disturbance comes.
    await vi.waitFor(() => expect(hand.services.upload.send).toHaveBeenCalled())
    await disturb(session)
    goOn()
    // Here the answer to the held upload has been worked into the row, so the tests can check what
    // it left behind.
    await session.settled()
    return { hand, session }
  }

  test('a reading cancelled while it is sent stays open', async () => {
    await disturbed((session) => session.cancleCopyMeter())
    // The server's yes is about 105, which the cancel has removed. Were it applied by customer
    // alone, an empty row would count as uploaded.
    expect(await stored('A1')).toMatchObject({ finished: 0, isupload: 0, thisTO: '' })
  })

  test('a reading taken again while the first is sent goes out too', async () => {
    const { hand } = await disturbed(async (session) => {
      await session.cancleCopyMeter()
      session.checkNumber('106')
      await session.saveCopyMeter()
    })
    // Both readings reach the server in order, and the final isupload of 1 belongs to 106, not to
    // the answer about 105.
    expect(hand.received.map(({ thisTo }) => thisTo)).toEqual(['105', '106'])
    expect(await stored('A1')).toMatchObject({ thisTO: '106', isupload: 1 })
  })

  test('a photo that joins the row while it is sent goes out too', async () => {
    await disturbed(() => change('A1', `PhotoFile = 'late.jpg'`).then(() => {}))
    // The server accepted a row without late.jpg, so isupload stays 0 and the row still counts as
    // unsent.
    expect(await stored('A1')).toMatchObject({ PhotoFile: 'late.jpg', isupload: 0 })
  })

  test('what the server has is never overwritten: the reader sees what was sent', async () => {
    const session = await open(template, phone())
    // The row becomes uploaded after the session loaded it as unread. The save must therefore look
    // at the stored row and not trust its own copy.
    await change('A1', `finished = 1, isupload = 1, thisTO = '111'`)
    session.checkNumber('105')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ thisTO: '111', isupload: 1 })
    expect(session.state.item).toMatchObject({ thisTO: '111', finished: 1 })
    // Cancelling obeys the same rule: an uploaded reading stays finished.
    await session.cancleCopyMeter()
    expect((await stored('A1')).finished).toBe(1)
  })

  test('a row whose upload flag the server left out is sent later', async () => {
    // The column holds the word 'undefined', not a null. It must not count as uploaded, and the
    // save puts a proper 0 in its place.
    await change('A1', `isupload = 'undefined'`)
    const session = await open(template, phone())
    session.checkNumber('105')
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0 })
  })

  // Saving and sending are reported apart: the reading is stored first, so a refusal leaves
  // finished at 1 and only isupload at 0. A partial refusal is treated like a full one.
  test.each(['refused', 'someRefused'] as const)('%s: the reader is told', async (outcome) => {
    const hand = phone({ isUploadCopyMeter: true })
    hand.services.upload.send.mockResolvedValue(hand.answer(outcome))
    const session = await open(template, hand)
    session.checkNumber('105')
    await session.saveCopyMeter()
    await session.settled()
    expect(hand.said).toEqual(['抄表成功', '上传抄表失败'])
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0 })
  })

  test('a position belongs to the reading that it was taken for', async () => {
    const hand = phone()
    const { open: found, opened: point } = gate<string>()
    // The first position, for A1, stays open until found is called; the second, for A2, comes back
    // empty.
    hand.services.position.currentPoint.mockReturnValueOnce(point).mockResolvedValueOnce('')
    await change('A2', `basicgpspoint = '1,1'`)
    const session = await open(copyMeterDetail, hand)
    session.checkNumber('105')
    await session.saveCopyMeter()
    await session.goRight()
    session.checkNumber('106')
    await session.saveCopyMeter()
    // The answer arrives when the screen already shows A2. It must go to A1, whose reading asked
    // for it.
    found('7,7')
    await session.settled()
    expect(await stored('A1')).toMatchObject({ gpspoint: '7,7', basicgpspoint: '7,7' })
    // An empty position writes nothing, so A2 keeps the basicgpspoint it had and gets no gpspoint.
    expect(await stored('A2')).toMatchObject({ gpspoint: null, basicgpspoint: '1,1' })
  })
})

describe('the general screen', () => {
  test('names the photos of this customer only, by kind', async () => {
    await photograph('A1', 'dial.jpg')
    await photograph('A1', 'place.jpg', 'bwtp')
    await photograph('A2', 'other.jpg')
    // A2 has no 'bwtp' photo of its own, so the name already in basicpicno has to survive the
    // save.
    await change('A2', `basicpicno = 'old.jpg'`)
    const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }))
    for (const reading of ['110', '120']) {
      session.checkNumber(reading)
      await session.saveCopyMeter()
    }
    expect(await stored('A1')).toMatchObject({ PhotoFile: 'dial.jpg', basicpicno: 'place.jpg' })
    expect(await stored('A2')).toMatchObject({ PhotoFile: 'other.jpg', basicpicno: 'old.jpg' })
  })

  test('a saved reading that is corrected keeps the water that was added to it', async () => {
    const session = await open(copyMeterDetail, phone())
    session.typeSupplement('3')
    // Integer-like keys come out in ascending order, so 110 is saved first and then corrected to
    // 111. The usages are 10 + 3 = 13 and 11 + 3 = 14; adding the 3 again on the second save would
    // give 17.
    for (const [reading, usage] of Object.entries({ 110: 13, 111: 14 })) {
      session.checkNumber(reading)
      await session.saveCopyMeter()
      expect(await stored('A1')).toMatchObject({ byyl: usage, waterSupplement: 3 })
    }
  })

  test('an arrow saves a typed reading, and walks on once it is saved', async () => {
    const session = await open(copyMeterDetail, phone())
    session.checkNumber('110')
    // With a typed reading right only saves; the second call, with nothing left to save, walks.
    // goRight, used elsewhere, walks without saving.
    await session.right()
    expect(session.state.item).toMatchObject({ clientId: 'A1', finished: 1 })
    await session.right()
    expect(session.state.item?.clientId).toBe('A2')
  })

  test('a customer with the previous date of the saved one gives way to the next by number, read or not', async () => {
    // A3 shares the previous date of A1, and A2 is already read. The session still brings up A2,
    // the next copyNo after 1, and not the unread A3 or A4.
    await change('A3', `preCopyDate = '2026-02-01 09:00:00'`)
    await change('A2', `finished = 1`)
    const session = await open(copyMeterDetail, phone({ isAutoCopyMeter: true }))
    session.checkNumber('110')
    await session.saveCopyMeter()
    expect(session.state.item?.clientId).toBe('A2')
  })

  test('leaving a customer keeps the memo; absent memos stay absent', async () => {
    // The stored word 'undefined' counts as no memo, so A2 shows its preMemoInfo instead. The
    // doubled backslash is a single one in the database.
    await change('A2', `memoInfo = 'undefined', preMemoInfo = 'a\\b (c)'`)
    const session = await open(copyMeterDetail, phone())
    session.typeMemo('井/盖;')
    await session.goRight()
    // Cleaning happens in two steps: the parentheses are gone when the memo is shown, the
    // backslash only when it is stored on leaving.
    expect(session.state.memoInfo).toBe('a\\b c')
    await session.goRight()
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
  session.checkNumber('110')
  // The new state makes the dial unreadable, so the 110 typed before is dropped along with its
  // usage.
  await setUsertype(session, { pam: '4', pav: '埋压' })
  expect(session.state).toMatchObject({ thisTO: '', usedWater: undefined })
  session.thisTONumber('20')
  session.typeSupplement('3')
  await session.saveCopyMeter()
  // The typed usage of 20 already includes the supplement, so the reading is 100 + 20 - 3 = 117.
  expect(await stored('A1')).toMatchObject({ thisTO: '117', byyl: 20, waterSupplement: 3 })
})

test('a declined question can mark the reading, and a last gate can stop one that passed the checks', async () => {
  // The gate closes over this variable, so changing it later opens the gate for the same session.
  let isNear = false
  const hand = phone()
  // With a reference of 10 the bounds are 5 and 15. Since boundsIncluded is set, a usage of
  // exactly 15 raises the question too.
  await change('A1', 'lastWaterNum = 10')
  const profile: ReadingProfile = {
    ...template,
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
  session.checkNumber('115')
  await session.saveCopyMeter()
  // Usage 14 lies inside the bounds, so no second question comes, but the closed last gate still
  // keeps the reading from being stored.
  session.checkNumber('114')
  await session.saveCopyMeter()
  expect((await stored('A1')).finished).toBe(0)
  isNear = true
  await session.saveCopyMeter()
  expect(hand.services.screen.ask).toHaveBeenCalledOnce()
  // The mark 3 comes from the question declined at 115 and stays on for 114 because of markStays.
  // The amount is the fee that was on show for 14 units.
  expect(await stored('A1')).toMatchObject({ thisTO: '114', ycbz: 3, sfje: '42.00' })
})

describe('a swipe', () => {
  // Both limits are exclusive: 200 ms counts as a swipe, 150 is still a touch and 300 is already
  // too slow.
  const timed = { longerThan: 150, shorterThan: 300, setting: 'showS', savesTyped: true } as const
  // The columns are the name, the swipe rules, the showS setting, the typed text, the duration and
  // the outcome. An empty rule set walks at any speed, here 5 ms, and a typed reading is saved
  // even while the setting is off.
  test.each([
    ['walks', {}, true, '', 5, 'A2'],
    ['saves a typed reading', timed, false, '110', 200, 'saved'],
    ['waits for its setting', timed, false, '', 200, 'A1'],
    ['walks with its setting', timed, true, '', 200, 'A2'],
    ['was a touch', timed, true, '', 150, 'A1'],
    ['was slow', timed, true, '', 300, 'A1'],
  ])('%s', async (_, swipe, showS, typed, ms, outcome) => {
    // savesTyped is turned off for the walk itself, so a save in these cases can only come from
    // the swipe's own rule.
    const walk = { ...copyMeterDetail.walk, savesTyped: false, swipe }
    const session = await open({ ...copyMeterDetail, walk }, phone({ showS }))
    session.checkNumber(typed)
    await session.swipe('forward', ms)
    const saved = (await stored('A1')).finished === 1
    expect(saved ? 'saved' : session.state.item?.clientId).toBe(outcome)
  })
})

test('a photo gives the reading where the reader has switched that on', async () => {
  const session = await open(copyMeterDetail, phone({ Identify: true }))
  await session.camera.showCamera()
  // The fake phone reads 123 from the photo, and the usage follows as 123 - 100 = 23.
  expect(session.state).toMatchObject({ isphotoflag: true, thisTO: '123', usedWater: 23 })
})

describe('the component screen', () => {
  // Applied before each save on this screen. The usage of 10 that most of these tests type equals
  // the average, and the readings lie between the two limits.
  const ready = `checkManner = 1, topLimit = '900', lowLimit = '0', avgwaterNum = 10`

  test('shows the notice once the server has the reading', async () => {
    await change('A1', ready)
    await photograph('A1', 'dial.jpg')
    const hand = phone(auto)
    const session = await open(meterDetail, hand)
    // The leading zero is dropped, so the server gets 110.
    session.checkNumber('0110')
    await session.saveCopyMeter()
    expect(hand.said).toEqual(['正在提交...', '上传数据成功', '-'])
    expect(hand.services.notice).toHaveBeenCalledOnce()
    // The session stays on A1 although auto is set, so the notice and the fee are shown for the
    // customer just sent.
    expect(session.state.item).toMatchObject({ clientId: 'A1', isupload: 1, thiswaterfee: '30.00' })
    expect(hand.received[0]).toMatchObject({ thisTo: '110', photoFile: 'dial.jpg', checkManner: 1 })
  })

  // Both readers type on while the server is silent. One who stayed sees 1105 replaced by the 110
  // that was sent, with its notice; one who walked on keeps an empty field for A2 and gets no
  // notice.
  test.each([
    ['stays, and sees what was sent', async () => {}, { thisTO: '110', usedWater: 10 }, 1],
    [
      'has walked on, and is left alone',
      (session: ReadingSession) => session.goRight(),
      { thisTO: '', item: { clientId: 'A2' } },
      0,
    ],
  ])('a slow server answers a reader who %s', async (_, meanwhile, shown, notices) => {
    // Only the timeouts are faked, so the ten seconds pass at once while promises and the database
    // go on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    // Registered at once, so that real timers return even when an expectation fails.
    onTestFinished(() => void vi.useRealTimers())
    await change('A1', ready)
    await photograph('A1', 'dial.jpg')
    const hand = phone(auto)
    const answer = gate()
    const send = hand.services.upload.send.getMockImplementation()!
    hand.services.upload.send.mockImplementation((...sent) =>
      answer.opened.then(() => send(...sent)),
    )
    const session = await open(meterDetail, hand)
    session.checkNumber('110')
    const saved = session.saveCopyMeter()
    await vi.waitFor(() => expect(hand.said).toEqual(['正在提交...']))
    // The server still hasn't answered, yet the save must return now; otherwise the next line
    // would hang.
    await vi.advanceTimersByTimeAsync(10_000)
    await saved
    session.checkNumber('1105')
    await meanwhile(session)
    answer.open()
    // The late answer is still handled in the background, and the stored row becomes uploaded in
    // both cases.
    await session.settled()
    expect(session.state).toMatchObject(shown)
    expect(hand.services.notice).toHaveBeenCalledTimes(notices)
    expect(await stored('A1')).toMatchObject({ thisTO: '110', isupload: 1 })
  })

  // After one save has waited in vain, the next must not make the reader wait again. It is stored,
  // reported as saved and left to the background.
  test('only the first of several readings waits for a server that is silent', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const hand = phone(auto)
    const answer = gate()
    const send = hand.services.upload.send.getMockImplementation()!
    hand.services.upload.send.mockImplementation((...sent) =>
      answer.opened.then(() => send(...sent)),
    )
    for (const clientId of ['A1', 'A2']) {
      await change(clientId, ready)
      await photograph(clientId, 'dial.jpg')
    }
    const session = await open(meterDetail, hand)
    session.checkNumber('110')
    const saved = session.saveCopyMeter()
    await vi.waitFor(() => expect(hand.said).toEqual(['正在提交...']))
    await vi.advanceTimersByTimeAsync(10_000)
    await saved

    await session.goRight()
    // Emptied in place, because the fake phone goes on writing to this same array.
    hand.said.length = 0
    session.checkNumber('111')
    // No time is advanced for this save, so it would hang here if it waited for the server.
    await session.saveCopyMeter()
    expect(hand.said).toEqual(['保存成功'])
    answer.open()
    await session.settled()
    expect(await stored('A2')).toMatchObject({ isupload: 1 })
  })

  test('a refusal can be confirmed: no loading sign lies over it', async () => {
    await change('A1', ready)
    await photograph('A1', 'dial.jpg')
    const hand = phone(auto)
    hand.services.upload.send.mockResolvedValue(hand.answer('someRefused', '户号不存在'))
    // The message is never confirmed, so its promise stays open. The save has to return all the
    // same, and the last entry has to follow the message.
    hand.services.screen.tell = (text) => {
      hand.said.push(text)
      return new Promise(() => {})
    }
    const session = await open(meterDetail, hand)
    session.checkNumber('110')
    await session.saveCopyMeter()
    expect(hand.said).toEqual(['正在提交...', '上传失败,户号不存在', '-'])
  })

  test('works offline: saved, said, and the notice comes from the phone', async () => {
    await change('A1', ready)
    await photograph('A1', 'dial.jpg')
    const hand = phone(auto)
    // Being offline skips the upload altogether: no submitting message appears, isupload stays 0,
    // and the reading still counts as finished.
    hand.services.online.mockReturnValue(false)
    const session = await open(meterDetail, hand)
    session.checkNumber('110')
    await session.saveCopyMeter()
    expect(hand.said).toEqual(['网络异常，请稍后修改', '保存成功'])
    expect(hand.services.notice).toHaveBeenCalledOnce()
    expect(await stored('A1')).toMatchObject({ finished: 1, isupload: 0, ycbz: 0 })
  })

  test('a due periodic check comes first', async () => {
    // The row also has a changed meter, but only the periodic check is announced and its page
    // opened; the reminder about the meter doesn't come on top.
    await change('A1', `cycleFlag = '1', cycleFinish = '1', userState = '02:换表'`)
    const hand = phone()
    await open(meterDetail, hand)
    expect(hand.said).toEqual([
      '当前用户存在周期检任务，请先进行周期检数据完善',
      '/pages/business/cycleMeter/cycleDetail',
    ])
  })

  test('an arrow that leads to a changed meter reminds of it, too', async () => {
    // The code here is 04, not 02 as in other tests, yet the reminder comes, as it goes by the
    // word 换表.
    await change('A2', `userState = '04:换表'`)
    const hand = phone()
    const session = await open(meterDetail, hand)
    await session.goRight()
    expect(hand.said).toEqual(['下一户', expect.stringContaining('换表数据')])
  })

  test('walks the tab only while the switch for all is off', async () => {
    await change('A2', 'finished = 1')
    // The test keeps this object and switches the setting later, so the session has to look at it
    // on each walk.
    const settings = { walksAll: true }
    const session = await open(meterDetail, phone(settings), { tabtext: '未抄' })
    // With the switch on, the read A2 is next although the tab is 未抄. With it off, the same step
    // from A1 skips A2 and lands on A3.
    await session.goRight()
    expect(session.state.item?.clientId).toBe('A2')
    await session.goLeft()
    settings.walksAll = false
    await session.goRight()
    expect(session.state.item?.clientId).toBe('A3')
  })

  test('shown again, it keeps what is typed and sees what another page changed', async () => {
    const session = await open(meterDetail, phone())
    session.checkNumber('110')
    await change('A1', `userState = '02:换表', changewater = '5'`)
    await session.toGetItem()
    // The usage takes in the water from the changed meter: 110 - 100 + 5 = 15, with the typed
    // reading left alone.
    expect(session.state).toMatchObject({ thisTO: '110', usedWater: 15 })
  })
})

describe('the Dudeduvedu screen', () => {
  const withMethods = () => {
    const hand = phone()
    const codes = async () => ({
      ...(await hand.services.codes()),
      checkManner: [{ pam: '02', pav: '远传核对' }],
    })
    // The services are copied and the original hand stays as it was, so codes can call the plain
    // version without calling itself.
    return { ...hand, services: { ...hand.services, codes } }
  }

  test('keeps the chosen method at once, for the customer whom it was chosen for', async () => {
    const session = await open(dudeduvedu, withMethods())
    // Not awaited, so the reader walks on while the choice is being stored. It must land in A1,
    // and A3 must show no method.
    const kept = session.getType('02')
    await session.goRight()
    await kept
    expect(session.state).toMatchObject({ item: { clientId: 'A3' }, checkManner: '' })
    expect(await stored('A1')).toMatchObject({ checkManner: '02:远传核对', finished: 0 })
    // The row holds the code with its name, while the session state carries the bare code.
    expect((await open(dudeduvedu, withMethods())).state.checkManner).toBe('02')
  })

  test('shows the fee while the reader types, and offers to fetch missing prices once', async () => {
    const hand = phone()
    const session = await open(dudeduvedu, hand)
    const fee = async (typed: string) => {
      session.checkNumber(typed)
      // Typing doesn't wait for the fee; this timeout lets the pending promises finish before the
      // state is read.
      await new Promise((resolve) => setTimeout(resolve))
      return session.state.thisWaterFee
    }
    // Reading 110 gives 10 units and a fee. 11 lies below the previous 100, so no fee is shown and
    // the old one is cleared.
    expect([await fee('110'), await fee('11')]).toEqual(['30.00', ''])

    // No fee comes back until renewPrices has run. The first reading raises the question and then
    // shows 31.00; the second finds the price and asks nothing.
    const price = vi.spyOn(hand.services, 'fee').mockResolvedValue(undefined as never)
    hand.services.renewPrices.mockImplementation(async () => {
      price.mockResolvedValue('31.00')
      return true
    })
    expect([await fee('110'), await fee('1100')]).toEqual(['31.00', '31.00'])
    expect(hand.said).toEqual(['检测计算水费异常，是否刷新算法?'])
  })
})

describe('the customer is put right', () => {
  test('the server takes a change first; then the row on the phone follows', async () => {
    const hand = phone()
    const { updClientInfo } = hand.services.customer
    const session = await open(template, hand)
    // A malformed number is stopped on the phone, so the result is false and the server isn't
    // called.
    expect(await changeField(session, edits.mobileNumber, '23800000000')).toBe(false)
    expect(updClientInfo).not.toHaveBeenCalled()

    await changeField(session, edits.mobileNumber, '13800000000')
    // The server is sent the codes 01 and 03, while the row keeps the name 估抄.
    await setUsertype(session, { pam: '03', pav: '估抄' })
    expect(updClientInfo).toHaveBeenLastCalledWith(
      { clientId: 'A1', fieldName: '用水状态', oldValue: '01', newValue: '03' },
      undefined,
    )
    // When the server fails, the row must stay as it was; sbwz is still null, and the reader is
    // told why.
    updClientInfo.mockRejectedValueOnce(new Error('网络异常'))
    await changeField(session, edits.place, '井内')
    expect(session.state.item).toMatchObject({
      mobileNo: '13800000000',
      waterState: '估抄',
      sbwz: null,
    })
    expect(hand.said).toEqual(['手机号格式不正确', '数据提交成功', '数据提交成功', '网络异常'])
  })

  test('an answer after the reader walked on reaches the customer it is about', async () => {
    const hand = phone()
    const { open: answer, opened: answered } = gate<{ code: number }>()
    hand.services.customer.updClientInfo.mockReturnValueOnce(answered)
    const session = await open(template, hand)
    const changing = changeField(session, edits.place, '井内')
    // The reader is on A3 before the server answers, so the change has to remember its own
    // customer and not use the one on show.
    await session.goRight()
    answer({ code: 200 })
    await changing
    expect((await stored('A1')).sbwz).toBe('井内')
    expect((await stored('A3')).sbwz).toBeNull()
  })

  test('a zeroed meter may read lower at once', async () => {
    const hand = phone()
    const session = await open(template, hand)
    session.checkNumber('20')
    // Without a new reading the zeroing is refused; with '0' it goes through.
    await guiDeFine(session, { oldTo: '130', newTo: '' })
    await guiDeFine(session, { oldTo: '130', newTo: '0' })
    // The usage runs across the zero point: 130 - 100 = 30 up to it and 20 - 0 = 20 after it.
    // Without that, 20 would simply be below 100.
    expect(session.state.usedWater).toBe(50)
    // The zeroing is not taken back here: the message says it is settled, and the usage of 50 and
    // the state 归零 are still there on saving.
    await cancelDeFine(session)
    expect(hand.said).toEqual(['请输入新表行至', '数据提交成功', '已结算'])
    await session.saveCopyMeter()
    expect(await stored('A1')).toMatchObject({ thisTO: '20', byyl: 50, userState: '05:归零' })
  })

  test('a refresh keeps what the server leaves out and spells out the state', async () => {
    const hand = phone()
    // The answer holds two fields only, so meterNo has to come through from the row on the phone.
    // The number 7 is stored as text.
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
    // The same answer is stored differently by profile: meterDetail keeps code and name, template
    // only the name and an empty balance.
    await downloadDate(await open(template, hand))
    expect(await stored('A1')).toMatchObject({ userState: '换表', meterNo: 'M1', balance: '' })
  })
})

// At first nobody is read, so the walk through 已抄 stays on A1. Once another page finishes A3, the
// next step has to find it, which a list kept from the opening would miss.
test('a book that other pages changed is read again before it counts as finished', async () => {
  const session = await open(
    { ...template, walk: { ...template.walk, order: 'number' } },
    phone(),
    { tabtext: '已抄' },
  )
  await session.goRight()
  expect(session.state.item?.clientId).toBe('A1')
  await change('A3', 'finished = 1')
  await session.goRight()
  expect(session.state.item?.clientId).toBe('A3')
})

test('a save that the phone has no room for is told, and the reading stays in the field', async () => {
  const hand = phone({ isAutoCopyMeter: true })
  const session = await open(template, hand)
  // The trigger aborts any update of tb_task, which fails the save at the moment of writing.
  await createTable(`create trigger full before update on tb_task begin
    select raise(abort, 'database or disk is full'); end`)
  session.checkNumber('105')
  await session.saveCopyMeter()
  expect(hand.said).toEqual(['保存失败'])
  // The session stays on A1 despite isAutoCopyMeter, and busy is released so that the reader can
  // try again.
  expect(session.state).toMatchObject({ thisTO: '105', busy: false, item: { clientId: 'A1' } })
})

test('a customer who is no longer on the phone is missing', async () => {
  const session = await open(template, phone(), { clientId: 'X' })
  expect(session.state).toMatchObject({ missing: true, item: undefined })
})
