/*
 * Checks which phone number a reading message goes to and which reading it quotes.
 */
import { expect, it } from 'vitest'
import { feeMessage } from './feeMessage'

it('tells a customer the saved reading, or the one on the screen', () => {
  const screen = { thisTO: '9', usedWater: 8, thisCopyDate: '2026-06-18 09:42:00' }
  const item = { clientName: '许知夏', mobileNo: 'undefined', linkPhone: '13800000000' }
  const open = feeMessage({ ...screen, item })
  expect(open?.number).toBe('13800000000')
  expect(open?.body).toContain('户 名:许知夏\r\n户 号:\r\n')
  expect(open?.body).toContain('\t抄 见 度:9\r\n用水状态:\r\n实用水量:8\r\n')

  // Once finished is set, the item's own thisTO and byyl replace the 9 and 8 from the screen.
  const saved = feeMessage({ ...screen, item: { ...item, finished: 1, thisTO: '1234', byyl: 16 } })
  expect(saved?.body).toContain('\t抄 见 度:1234\r\n用水状态:\r\n实用水量:16\r\n')

  // The stored text "undefined" counts as no number.
  const unreachable = { ...item, linkPhone: 'undefined' }
  expect(feeMessage({ ...screen, item: unreachable })).toBeUndefined()
})
