import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { hasRunOut, useUser } from './user'

const postMis = vi.hoisted(() => vi.fn())
vi.mock('@/http/mis', async (original) => ({ ...(await original<object>()), postMis }))
vi.mock('@/platform/location', () => ({
  getLocation: async () => ({ longitude: 0, latitude: 0 }),
}))
vi.mock('@/platform/wakeLock', () => ({ keepScreenOn: () => () => {} }))

const user = useUser()

beforeEach(() => {
  for (const key of storage.keys()) storage.remove(key)
  postMis.mockReset().mockResolvedValue({ code: 200 })
  vi.useFakeTimers()
})
afterEach(() => {
  user.setSuginspaceGps({ sugInspecTionGps: 2, checkid: '' })
  vi.useRealTimers()
})

it('a login without a name or a department leaves both empty in storage', () => {
  storage.set('deptNo', 'old')
  user.login({ userno: '1001', username: '', ltdno: '01' })
  expect([user.userName, storage.get('username'), storage.get('deptNo')]).toEqual([
    '新用户',
    '',
    undefined,
  ])
})

it.each([
  [undefined, '1001'],
  [true, '1001'],
  [false, ''],
])('with the remember box at %s a logout leaves the number "%s"', (usernoChecked, userno) => {
  storage.set('usernoChecked', usernoChecked)
  storage.set('token', 'T')
  user.login({ userno: '1001', username: '张三', ltdno: '01' })
  user.logout()
  expect([user.userno, storage.get('userno')]).toEqual([userno, userno])
  expect([storage.get('token'), storage.get('ltdno'), user.hasLogin]).toEqual(['', '', false])
})

it.each([
  [true, true, ['张三', '01']],
  [false, false, ['', '']],
])(
  'with the remember box at %s a login that ran out can be gone on without: %s',
  (box, may, left) => {
    storage.set('usernoChecked', box)
    storage.set('token', 'T')
    user.login({ userno: '1001', username: '张三', ltdno: '01' })
    // The next start's refusal comes without a login.
    for (let times = 0; times < 2; times++) {
      user.runOut()
      expect([storage.get('username'), storage.get('ltdno')]).toEqual(left)
      expect([hasRunOut(), storage.get('token'), storage.get('hasLogin')]).toEqual([may, '', false])
    }
    user.logout()
    expect([hasRunOut(), storage.get('username')]).toEqual([false, ''])
  },
)

it('who works without a login keeps his name when a server asks for one', () => {
  const visitor = { userno: '1001', username: '张三', ltdno: '01' }
  for (const [key, value] of Object.entries(visitor)) storage.set(key, value)
  user.runOut()
  expect(Object.keys(visitor).map((key) => storage.get(key))).toEqual(Object.values(visitor))
  expect(hasRunOut()).toBe(false)
})

it('a second start leaves one track, which goes on for nobody after a logout', async () => {
  user.setSuginspaceGps({ sugInspecTionGps: 1, checkid: 'A' })
  await vi.advanceTimersByTimeAsync(5000)
  user.setSuginspaceGps({ sugInspecTionGps: '1', checkid: 'B' })
  await vi.advanceTimersByTimeAsync(9000)
  expect(postMis).toHaveBeenCalledTimes(1)
  expect(postMis.mock.lastCall).toMatchObject([
    'meterService/checkGpsUpload',
    { ltdNo: '100', userNo: '100', checkId: 'B', gpspoint: '0.0065,0.006' },
    'json',
    { unasked: true },
  ])
  user.setSuginspaceGps({ sugInspecTionGps: 2, checkid: '' })
  await vi.advanceTimersByTimeAsync(30_000)
  expect(postMis).toHaveBeenCalledTimes(1)
})
