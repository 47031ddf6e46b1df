import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { storage } from '@/platform/storage'
import { allUnsaved, typedDraft } from './unsavedFigures'

beforeEach(async () => {
  for (const key of storage.keys()) storage.remove(key)
  await newPhone()
})
afterEach(() => void vi.useRealTimers())

it('a typed reading waits for its reader as long as he is told of it', async () => {
  const task = { clientId: 'a' }
  await onPhone('tb_task', task)
  typedDraft('tb_task', task).keep({ thisTO: '475' })
  // Some meters are read every other month.
  for (let day = 1; day <= 60; day++) {
    vi.useFakeTimers({ now: new Date(2027, 0, day), toFake: ['Date'] })
    expect(await allUnsaved()).toMatchObject([{ typed: '475' }])
  }
})
