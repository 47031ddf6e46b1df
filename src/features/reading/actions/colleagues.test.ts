/*
 * Checks that a reading made by a colleague and not yet sent stays untouched by another reader's
 * actions. The signed-in reader is 1001, and the row of A1 names 1002 as its maker. The guarded
 * actions must stop with one message; estimating a fee is allowed, but the amount is stored only
 * in the reader's own reading.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { backAssign } from '@/api/copy'
import { queryFee } from '@/api/fees'
import { storage } from '@/platform/storage'
import { change, downloadBook, open, stored } from '../session/openBook.fake'
import { phone } from '../phone/services.fake'
import { dudeduvedu } from '../profiles/dudeduvedu'
import type { ReadingSession } from '../session'
import { setUsertype } from './changeCustomer'
import { markPlace } from './markPlace'
import { showMap } from './own/basePoint'
import { chargeback } from './own/chargeback'
import { korvelActions } from './own/korvelActions'
import { openMeminfo } from './own/openMeminfo'
import { pirroweActions } from './own/pirroweActions'

vi.mock('@/api/copy')
vi.mock('@/api/fees')

beforeEach(async () => {
  await downloadBook()
  storage.set('userno', '1001')
  await change('A1', `finished = 1, copyUser = '1002', thisTO = 110, sfje = '20'`)
})

test.each<[string, (session: ReadingSession) => unknown]>([
  ['退单', chargeback],
  ['本期备注修改', openMeminfo],
  ['用水状态', (session) => setUsertype(session, { pam: '02', pav: '估抄' })],
  ['a photo', (session) => session.camera.showCamera()],
  ['a photo that is read', (session) => session.camera.scanMeter()],
  ['查抄方式', (session) => session.entry.getType('03')],
  ['GPS更新', (session) => markPlace(session)],
  ['解绑GPS', pirroweActions.unbundling],
  ["the meter's place", showMap],
])("a colleague's unsent reading isn't changed by %s", async (_, act) => {
  const hand = phone()
  const session = await open(dudeduvedu, hand)
  // Taken after opening, just as the messages are emptied after it, so that only what the action
  // itself does counts.
  const before = await stored('A1')
  hand.said.length = 0
  await act(session)
  // The whole list is compared: an action that told the reader twice, or went on to a loading
  // sign, would add an entry.
  expect(hand.said).toEqual(['该户已由工号1002抄表，只能由其本人修改'])
  const { photos, customer, screen } = hand.services
  for (const service of [
    photos.take,
    photos.recognise,
    customer.updClientInfo,
    screen.fill,
    backAssign,
  ])
    expect(service).not.toHaveBeenCalled()
  expect(await stored('A1')).toEqual(before)
})

test.each([
  ['1001', '31.50'],
  ['1002', '20'],
])('an estimated fee is shown, and stored with the own reading alone (%s)', async (maker, sfje) => {
  // Both cases show 31.50; it replaces the stored 20 only where the maker is 1001, the reader
  // signed in.
  await change('A1', `copyUser = '${maker}'`)
  vi.mocked(queryFee).mockResolvedValue({ code: 200, data: [{ 当期费用总金额: '31.50' }] })
  const session = await open(dudeduvedu, phone())
  await korvelActions.foreFee(session)
  expect(session.state.thisWaterFee).toBe('31.50')
  expect((await stored('A1')).sfje).toBe(sfje)
})
