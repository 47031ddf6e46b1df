/*
 * Checks which place `openLocation` sends to the map: the meter's own, else the first of the last
 * reading's points, else a toast instead. The text 'undefined' counts as never named, an empty one
 * as emptied.
 */
import { expect, test, vi } from 'vitest'
import { showOnMap } from '@/platform/location'
import type { ReadingSession } from '../session'
import { openLocation } from './links'

vi.mock('@/platform/location', () => ({ showOnMap: vi.fn(async () => true) }))

const screen = { toast: vi.fn() }
const OWN = '118.5,32.5'
const READ = '118.7,32.7-118.9,32.9'

test.each<[string, Parameters<typeof openLocation>[1], object, number | undefined]>([
  ['its own', {}, { basicgpspoint: OWN, gpspoint: READ }, 118.5],
  ["the last reading's, for want of its own", {}, { basicgpspoint: '', gpspoint: READ }, 118.7],
  [
    'none where its own was emptied',
    { evenEmptied: false },
    { basicgpspoint: '', gpspoint: READ },
    undefined,
  ],
  [
    "the last reading's where nobody ever named its own",
    { evenEmptied: false },
    { basicgpspoint: 'undefined', gpspoint: READ },
    118.7,
  ],
  ['none', {}, { basicgpspoint: null, gpspoint: 'undefined' }, undefined],
])('the map shows the place of a meter: %s', async (_, options, item, longitude) => {
  vi.clearAllMocks()
  // No profile is needed, since `ownPlaceFirst` is passed and its default is never evaluated.
  const session = { state: { item }, services: { screen }, refrehDate: async () => {} }
  await openLocation(session as unknown as ReadingSession, { ownPlaceFirst: true, ...options })
  if (longitude) {
    const [[place]] = vi.mocked(showOnMap).mock.calls
    // The datum conversion shifts a point by about a hundredth of a degree; one decimal tolerates
    // 0.05 and still tells 118.5 from 118.7.
    expect(place.longitude).toBeCloseTo(longitude, 1)
  } else expect(screen.toast).toHaveBeenCalledWith({ text: '该水表暂无位置信息' })
})
