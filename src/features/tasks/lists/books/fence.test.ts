/*
 * Checks the rounding of distances and the answers of `isNearBook` with a faked position and faked
 * messages. Each case starts with a reach of 13 metres in the stored dictionary, and single cases
 * take away the dictionary or the position.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { gcj02ToBd09 } from '@/platform/datum'
import { toast } from '@/platform/dialogs'
import { getLocation } from '@/platform/location'
import { storage } from '@/platform/storage'
import { metresFrom } from '@/common/metresFrom'
import { isNearBook } from './fence'

vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  // Has to run the work it is given, or whatever waits inside it would never finish.
  withLoading: (_text: string, work: () => Promise<unknown>) => work(),
}))
vi.mock(import('@/platform/location'), async (original) => ({
  ...(await original()),
  getLocation: vi.fn(),
}))

const fix = { longitude: 121, latitude: 31 }
/**
 * The books' points are BD-09, so the reader's GCJ-02 fix is converted before points are laid out
 * around it.
 */
const here = gcj02ToBd09(fix)
/** A point so many degrees north of the reader. */
const north = (degrees: number) => `${here.longitude},${here.latitude + degrees}`

beforeEach(() => {
  // Also wipes the faked position and earlier messages, so the fix is set again below and
  // `calls[0]` belongs to the present case.
  vi.resetAllMocks()
  vi.mocked(getLocation).mockResolvedValue(fix)
  storage.set('misDictionary', JSON.stringify([{ pan: 'copyrange', pam: '13', pav: '' }]))
})

it.each([
  [0.000112, 13], // 12.47 m become 12.5 and then 13
  [0.000111, 12], // 12.36 m
])('rounds the metres of %d degrees twice', (degrees, metres) => {
  expect(metresFrom(north(degrees), here)).toBe(metres)
})

// 13 metres against a reach of 13 is still near. The next point lies about 13.58 metres away,
// which becomes 14 and is too far.
it.each([
  ['at the edge', north(0.000112), true, undefined],
  ['a metre too far', north(0.000122), false, '您已超出抄表范围'],
  ['no numbers, so no distance', '表井,门口', true, undefined],
  ['no point', null, false, '未绑定GPS或绑定GPS错误'],
  ['half a point', '121.5', false, '未绑定GPS或绑定GPS错误'],
])('%s', async (_what, point, near, words) => {
  expect(await isNearBook(point)).toBe(near)
  expect(vi.mocked(toast).mock.calls[0]?.[0]).toBe(words)
})

it('opens only at the point itself without a reach', async () => {
  storage.remove('misDictionary')
  expect(await isNearBook(north(0))).toBe(true)
  // About 1.1 metres, rounded to 1, which is more than the reach of 0.
  expect(await isNearBook(north(0.00001))).toBe(false)
})

it('stays shut without a position', async () => {
  vi.mocked(getLocation).mockRejectedValue(new Error('denied'))
  expect(await isNearBook(north(0))).toBe(false)
})
