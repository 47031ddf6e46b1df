import { beforeEach, expect, it, vi } from 'vitest'
import { gcj02ToBd09 } from '@/platform/datum'
import { getLocation, LocationError, type Fix } from '@/platform/location'
import { storage, StorageFullError } from '@/platform/storage'
import { currentPoint, lastPoint, pointOnSite, pointText } from './position'

vi.mock('@/platform/location', async (original) => ({
  ...(await original<object>()),
  getLocation: vi.fn(),
}))

beforeEach(() => storage.set('ObtainPintGps', 'earlier'))

it('turns a point of Chinese maps into one of the servers', () => {
  const { longitude, latitude } = gcj02ToBd09({ longitude: 116.404, latitude: 39.915 })
  const rounded = { longitude: Number(longitude.toFixed(6)), latitude: Number(latitude.toFixed(6)) }
  expect(pointText(rounded)).toBe('116.410369,39.921337')
})

it('tells the place also when the full phone cannot keep it', async () => {
  vi.mocked(getLocation).mockResolvedValue({ longitude: 116.404, latitude: 39.915 })
  const full = vi.spyOn(storage, 'set').mockImplementation((key) => {
    throw new StorageFullError(key)
  })
  expect(await currentPoint()).toMatch(/^116\.41\d+,39\.92\d+$/)
  full.mockRestore()
})

it.each<[string, () => Promise<Fix>, string]>([
  ['no fix', () => Promise.reject(new LocationError('timeout')), ''],
  ['a fix of zeros', async () => ({ longitude: 0, latitude: 0 }), 'earlier'],
])('with %s the last good point stands in', async (_, answer, onSite) => {
  vi.mocked(getLocation).mockImplementation(answer)
  expect(await currentPoint()).toBe('earlier')
  expect(lastPoint()).toBe('earlier')
  expect(await pointOnSite()).toBe(onSite)
})
