import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { daysUsed } from '@/platform/clock'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import { draftOf, draftsBeginning, neededByDrafts } from './drafts'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))

const photo = { path: 'dial.jpg' }
const report = draftOf('tb_task_qf|K1')
const today = new Date(2027, 0, 4, 8)

/** The app is used on the day that the phone's clock shows so many days from today. */
function useOn(day: number): void {
  vi.useFakeTimers({ now: new Date(today).setDate(today.getDate() + day), toFake: ['Date'] })
  daysUsed()
}
const typeElsewhere = () => draftOf('typed K2').keep({ thisTO: '1' })

beforeEach(async () => {
  for (const key of ['formDrafts', 'daysUsed']) storage.remove(key)
  await files.save(photo.path, new Blob(['x']))
  useOn(0)
})
afterEach(() => void vi.useRealTimers())

it('outlives a clock that jumps, also one that does so every morning', async () => {
  report.keep({ oldTo: '1200', photos: [photo] })
  const mornings = Array.from({ length: 11 }, (_, day) => [-700, day + 1])
  for (const day of [700, 0, ...mornings.flat()]) {
    useOn(day)
    typeElsewhere()
    expect(report.answers()).toEqual({ oldTo: '1200', photos: [photo] })
  }
  expect([...draftsBeginning('tb_task_qf|').keys()]).toEqual(['tb_task_qf|K1'])
  expect(await files.exists(photo.path)).toBe(true)
})

it.each([
  ['of this version', () => report.keep({ oldTo: '1200', photos: [photo] })],
  [
    'with a date',
    () => {
      const answers = { oldTo: '1200', photos: [photo] }
      storage.set('formDrafts', { ' tb_task_qf|K1': { answers, changed: 0 } })
    },
  ],
  [
    'without one',
    () => storage.set('formDrafts', { ' tb_task_qf|K1': { oldTo: '1200', photos: [photo] } }),
  ],
])('a draft %s ends with its photos after 14 days of use', async (_, keep) => {
  keep()
  neededByDrafts() // as each start asks
  for (let day = 1; day < 14; day++) useOn(day * 3)
  typeElsewhere()
  expect(report.answers()).toMatchObject({ oldTo: '1200' })
  expect(await files.exists(photo.path)).toBe(true)

  useOn(42)
  expect(report.answers()).toBeUndefined()
  typeElsewhere()
  await vi.waitFor(async () => expect(await files.exists(photo.path)).toBe(false))
})

it('goes on in the version before and comes back from there, however long this one was in use', () => {
  for (let day = 0; day < 20; day++) useOn(day)
  report.keep({ oldTo: '1200' })
  report.markUnanswered(true)
  const [draft] = Object.values(storage.get<Record<string, object>>('formDrafts')!)
  expect(draft).toMatchObject({ answers: { oldTo: '1200' }, unanswered: true, changed: Date.now() })

  const corrected = { answers: { oldTo: '1201' }, unanswered: true, changed: Date.now() }
  storage.set('formDrafts', { ' tb_task_qf|K1': corrected })
  expect([report.answers(), report.isUnanswered()]).toEqual([{ oldTo: '1201' }, true])
})
