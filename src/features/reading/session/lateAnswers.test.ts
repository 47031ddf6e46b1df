import { beforeEach, describe, expect, test, vi } from 'vitest'
import { together } from '@/common/sqllite_utils/sqlutil'
import { unsavedFigures } from '@/common/tasks'
import { changeField } from '../actions/changeCustomer'
import { edits } from '../parts/customerEdits'
import { phone } from '../phone/services.fake'
import { copyMeterDetail } from '../profiles/copyMeterDetail'
import { lantero } from '../profiles/lantero'
import { meterDetail } from '../profiles/meterDetail'
import type { ReadingProfile } from '../profile'
import type { ReadingSession } from '../session'
import type { EntryFields } from './entryFields'
import {
  deferred,
  downloadBook,
  first,
  holdServer,
  open,
  photograph,
  stored,
  usual,
} from './openBook.fake'

// What was begun at one customer is answered when the reader stands at another one, or at the first one again.

beforeEach(downloadBook)

const later = () => new Promise((resolve) => setTimeout(resolve, 20))

type Begin = (
  hand: ReturnType<typeof phone>,
  session: ReadingSession,
) => { answer: () => void; ends: Promise<unknown> }

const begun: Record<string, Begin> = {
  'a photo that is being kept'(hand, session) {
    const { promise, resolve } = deferred<true>()
    hand.services.photos.take.mockResolvedValue({ kept: promise })
    return { ends: session.camera.showCamera(), answer: () => resolve(true) }
  },
  'a photo that is being read'(hand, session) {
    const { promise, resolve } = deferred<number>()
    hand.services.photos.recognise.mockReturnValue(promise)
    return { ends: session.camera.scanMeter(), answer: () => resolve(123) }
  },
  'a fee'(hand, session) {
    const { promise, resolve } = deferred<string>()
    const fee = vi.spyOn(hand.services, 'fee').mockReturnValueOnce(promise)
    session.entry.checkNumber('150')
    fee.mockResolvedValue('')
    session.entry.checkNumber('')
    return { ends: promise, answer: () => resolve('99.00') }
  },
  'a change of the customer'(hand, session) {
    const { promise, resolve } = deferred<{ code: number }>()
    hand.services.customer.updClientInfo.mockReturnValue(promise)
    return {
      ends: changeField(session, edits.address, '新路1号'),
      answer: () => resolve({ code: 200 }),
    }
  },
}

const live = { ...usual, liveFee: {} }

describe.each(Object.entries(begun))('%s', (what, begin) => {
  test('leaves the next customer as he is', async () => {
    const hand = phone()
    const session = await open(live, hand)
    const { answer, ends } = begin(hand, session)
    await later()
    await session.walk.goRight()
    await later()
    session.entry.typeMemo('狗')
    const before = JSON.stringify(session.state)
    answer()
    await ends
    await later()
    expect(JSON.stringify(session.state)).toBe(before)
    expect(await unsavedFigures('tb_task')).toEqual([])
    if (what === 'a change of the customer')
      expect(await stored('A1')).toMatchObject({ address: '新路1号' })
  })

  test('takes nothing away that is typed when the reader is back', async () => {
    const hand = phone()
    const session = await open(live, hand)
    const { answer, ends } = begin(hand, session)
    await later()
    await session.find('A2')
    await session.find('A1')
    session.entry.checkNumber('110')
    answer()
    await ends
    await later()
    expect(session.state).toMatchObject({
      thisTO: '110',
      thisWaterFee: what === 'a fee' ? '' : '30.00',
    })
    expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: '110' }])
    if (what === 'a change of the customer')
      expect(session.state.item).toMatchObject({ address: '新路1号' })
  })
})

test.each(['A1', 'A2'])(
  'an upload that is answered late ends a correction, and the reader is told: he is at %s',
  async (customer) => {
    const hand = phone({ isAutoCopyMeter: true, isUploadCopyMeter: true })
    const server = holdServer(hand)
    const session = await open(copyMeterDetail, hand)
    session.entry.checkNumber('110')
    await session.saveCopyMeter()
    expect(session.state.item?.clientId).toBe('A2')
    session.entry.checkNumber('120')
    await session.find('A1')
    await vi.waitFor(() => expect(hand.server).toHaveBeenCalled())
    session.entry.checkNumber('111')
    await session.find(customer)
    server.answer()
    await session.settled()
    expect(hand.said).toContain('A1的抄表数据已上传，没有保存本期行至111（已上传的是110）')
    expect(session.state.thisTO).toBe(customer === 'A1' ? '' : '120')
    await session.find('A1')
    expect(session.state).toMatchObject({ thisTO: '', item: { isupload: 1 } })
    expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: '120' }])
  },
)

test('a correction that is typed during the upload of the day waits until the reader is told', async () => {
  const hand = phone()
  const server = holdServer(hand)
  const session = await open(copyMeterDetail, hand)
  session.entry.checkNumber('110')
  await session.saveCopyMeter()
  const upload = hand.services.outbox(copyMeterDetail.upload).send()
  await vi.waitFor(() => expect(hand.server).toHaveBeenCalled())
  session.entry.checkNumber('111')
  server.answer()
  await upload
  expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: '111', saved: '110' }])
  await session.toGetItem()
  expect(hand.said).toEqual(['A1的抄表数据已上传，没有保存本期行至111（已上传的是110）'])
  expect(await unsavedFigures('tb_task')).toEqual([])
})

test('a memo that is typed while the reading is sent comes too late, and the reader is told', async () => {
  const hand = phone({ isUploadCopyMeter: true })
  const server = holdServer(hand)
  const session = await open(usual, hand)
  session.entry.checkNumber('110')
  session.entry.typeMemo('门锁着')
  await session.saveCopyMeter()
  await vi.waitFor(() => expect(hand.server).toHaveBeenCalled())
  session.entry.typeMemo('狗')
  server.answer()
  await session.settled()
  expect(hand.said).toContain('A1的抄表数据已上传，没有保存备注“狗”')
  expect(session.state.memoInfo).toBe('门锁着')
})

test.each<[string, (session: ReadingSession) => Promise<void>]>([
  [
    'walked on and came back',
    async (session) => {
      await session.find('A2')
      await session.find('A1')
    },
  ],
  [
    'loaded the tasks anew',
    async (session) => {
      const rows = [{ ...first, copyNo: 9 }]
      await together([
        { sql: `delete from tb_task where clientId = 'A1'` },
        { insert: 'tb_task', columns: Object.keys(first).join(), rows },
      ])
      await session.refrehDate()
    },
  ],
])('a photo counts for its customer though the reader has %s meanwhile', async (_, happens) => {
  const hand = phone()
  const session = await open(usual, hand)
  const { answer, ends } = begun['a photo that is being kept'](hand, session)
  await later()
  await happens(session)
  answer()
  await ends
  expect(session.state).toMatchObject({ isphotoflag: true, item: { clientId: 'A1' } })
})

type Slip = [string, ReadingProfile, boolean, (entry: EntryFields) => void, typed: object]

test.each<Slip>([
  ['reading', copyMeterDetail, true, (entry) => entry.checkNumber('111'), { thisTO: '111' }],
  [
    'reading, where the screen is closed then',
    lantero,
    false,
    (entry) => entry.checkNumber('111'),
    { thisTO: '111' },
  ],
  ...[true, false].map<Slip>((goesOn) => [
    'supplement',
    copyMeterDetail,
    goesOn,
    (entry) => entry.typeSupplement('15'),
    { waterSupplement: '15' },
  ]),
  ['fee', copyMeterDetail, true, (entry) => entry.typeExtraFee('8'), { extrateFee: '8' }],
])(
  'a slip that is corrected while it is being saved waits over it: %s',
  async (_, profile, goesOn, corrects, typed) => {
    const hand = phone({ isAutoCopyMeter: goesOn, isUploadCopyMeter: true, isShowMakeMeter: true })
    const session = await open(profile, hand)
    const { promise, resolve } = deferred<true>()
    hand.services.position.allowed = () => promise
    session.entry.checkNumber('118')
    const save = session.saveCopyMeter()
    corrects(session.entry)
    void session.saveCopyMeter()
    resolve(true)
    await save
    await session.settled()
    expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: Object.values(typed)[0] }])
    expect(hand.received).toEqual([])
    await session.find('A1')
    expect(session).toMatchObject({ state: { thisTO: '118', ...typed }, entry: { locked: false } })
    await session.saveCopyMeter()
    expect(await unsavedFigures('tb_task')).toEqual([])
  },
)

test('the way in which a reading was come by counts as it is chosen last, also while that is being saved', async () => {
  const hand = phone()
  await photograph('A1', 'dial')
  const session = await open(meterDetail, hand)
  const { promise, resolve } = deferred<true>()
  hand.services.position.allowed = () => promise
  session.entry.checkNumber('118')
  await session.entry.getType('1')
  const save = session.saveCopyMeter()
  await session.entry.getType('2')
  resolve(true)
  await save
  expect(await stored('A1')).toMatchObject({ finished: 1, checkManner: 2 })
})

test('a fee that comes late is not shown for the same usage of the next customer', async () => {
  const hand = phone()
  const session = await open(live, hand)
  const { promise, resolve } = deferred<string>()
  const fee = vi.spyOn(hand.services, 'fee').mockReturnValueOnce(promise)
  session.entry.checkNumber('150')
  await session.find('A2')
  fee.mockResolvedValue('75.00')
  session.entry.checkNumber('150')
  await later()
  resolve('99.00')
  await later()
  expect(session.state.thisWaterFee).toBe('75.00')
})

test('nobody is asked about a customer whom he has left, nor is a photo of his read', async () => {
  const hand = phone({ Identify: true })
  const asking = { ...copyMeterDetail, liveFee: { missingPrices: '刷新算法?' } }
  const session = await open(asking, hand)
  const { promise: fee, resolve } = deferred<string>()
  vi.spyOn(hand.services, 'fee').mockReturnValueOnce(fee)
  session.entry.checkNumber('150')
  const { answer, ends } = begun['a photo that is being kept'](hand, session)
  await later()
  await session.find('A2')
  resolve('')
  answer()
  await ends
  await later()
  expect(hand.said).toEqual([])
  expect(hand.services.photos.readLast).not.toHaveBeenCalled()
})

test('a photo that is read for a page which the reader has left types nothing over his new figure', async () => {
  const hand = phone()
  const { answer } = begun['a photo that is being read'](hand, await open(usual, hand))
  await later()
  hand.services.screen.here = () => new Promise(() => {})
  const next = await open(usual, phone())
  next.entry.checkNumber('110')
  answer()
  await later()
  expect(await unsavedFigures('tb_task')).toMatchObject([{ typed: '110' }])
})

/** He taps the save key on a slow phone, leaves, and opens the customer again. */
async function leaveSaving(settings: Parameters<typeof phone>[0]) {
  const hand = phone(settings)
  const left = await open(copyMeterDetail, hand)
  const { promise: position, resolve } = deferred<true>()
  hand.services.position.allowed = () => position
  left.entry.checkNumber('118')
  const save = left.saveCopyMeter()
  return {
    hand,
    next: await open(copyMeterDetail, phone(settings)),
    async goOn() {
      resolve(true)
      await Promise.race([save, later()])
      await left.settled()
    },
  }
}

test.each<[string, (entry: EntryFields) => void, object]>([
  ['reading', (entry) => entry.checkNumber('111'), { thisTO: '111' }],
  ['supplement', (entry) => entry.typeSupplement('15'), { waterSupplement: '15' }],
])(
  'a save that ends once its page is left keeps what was typed on the next one: %s',
  async (_, types, typed) => {
    const { hand, next, goOn } = await leaveSaving({
      isUploadCopyMeter: true,
      isShowMakeMeter: true,
    })
    types(next.entry)
    await goOn()
    expect(await unsavedFigures('tb_task')).toMatchObject([
      { typed: Object.values(typed)[0], row: { thisTO: '118' } },
    ])
    expect(hand.received).toEqual([])
  },
)

test('a save that ends once its page is left takes no newer one back', async () => {
  const { hand, next, goOn } = await leaveSaving({})
  next.entry.checkNumber('111')
  await next.saveCopyMeter()
  hand.services.screen.here = () => new Promise(() => {})
  await goOn()
  expect(await stored('A1')).toMatchObject({ thisTO: '111' })
  expect(hand.said).toEqual([])
})
