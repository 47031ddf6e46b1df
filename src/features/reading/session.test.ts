import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { CopyDataRecord } from '@/api/copy'
import { createTable, selectSql } from '@/common/sqllite_utils/sqlutil'
import { taskKey } from '@/common/tasks'
import {
  change,
  deferred,
  downloadBook,
  first,
  open,
  photograph,
  stored,
  usual,
} from './session/openBook.fake'
import { phone } from './phone/services.fake'
import type { ReadingProfile } from './profile'
import { copyMeterDetail } from './profiles/copyMeterDetail'
import { lastUsage } from './rules/reference'
import { usageWithin } from './rules/usualChecks'

const auto = { isAutoCopyMeter: true, isUploadCopyMeter: true }

beforeEach(downloadBook)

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

test('a save waits for a photo that is still being made smaller', async () => {
  const hand = phone()
  await change('A1', 'isphoto = 1')
  const session = await open(copyMeterDetail, hand)
  const { resolve: keep, promise: kept } = deferred<boolean>()
  hand.services.photos.take.mockResolvedValue({ kept })
  const taking = session.camera.showCamera()
  await new Promise((later) => setTimeout(later))
  session.entry.checkNumber('110')
  const saving = session.saveCopyMeter()
  await vi.waitFor(() => expect(hand.said).toEqual(['图片保存中...']))
  session.entry.checkNumber('1109')
  await photograph('A1', 'large.jpg')
  keep(true)
  await Promise.all([taking, saving])
  expect(await stored('A1')).toMatchObject({ thisTO: '110', finished: 1, PhotoFile: 'large.jpg' })
})

test.each([
  ['dial', 'dial', ['other'], { finished: 0 }],
  ['dial', 'dial', ['other', 'own'], { finished: 1, PhotoFile: 'own' }],
  ['named', 'dial', ['other'], { finished: 0 }],
  ['named', 'every dial', ['other'], { finished: 1, PhotoFile: 'other' }],
  ['named', 'every dial', ['place'], { finished: 0 }],
] as const)(
  "with '%s', and '%s' in its list, the photos %j of two meters lead to %o",
  async (earlierCount, photos, taken, row) => {
    const copyId = { own: 7, other: 8, place: 7 }
    await change('A1', 'isphoto = 1, copyId = 7')
    for (const name of taken) {
      const task = taskKey('tb_task', { ...first, copyId: copyId[name] })
      await photograph('A1', name, name === 'place' ? 'bwtp' : 'zc', task)
    }
    const photo = { ...copyMeterDetail.photo, earlierCount }
    const save = { ...copyMeterDetail.save, photos }
    const session = await open({ ...copyMeterDetail, photo, save }, phone())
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
  const photo = { ...copyMeterDetail.photo, earlierCount: 'named' } as const
  const session = await open({ ...copyMeterDetail, photo }, phone())
  await session.walk.goRight()
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  expect(await stored('A2')).toMatchObject({ finished: 0 })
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

test('a customer who is no longer on the phone is missing', async () => {
  const session = await open(usual, phone(), { clientId: 'X' })
  expect(session.state).toMatchObject({ missing: true, item: undefined })
})
