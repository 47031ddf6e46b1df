import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { storage } from '@/platform/storage'
import { allUnsaved, typedDraft } from './unsavedFigures'

beforeEach(async () => {
  for (const key of storage.keys()) storage.remove(key)
  await newPhone()
})
afterEach(() => void vi.useRealTimers())

it('a typed reading waits for its reader as long as its task, whoever uses the phone', async () => {
  const task = { clientId: 'a' }
  await onPhone('tb_task', task)
  storage.set('userno', '1001')
  typedDraft('tb_task', task).keep({ thisTO: '475' })
  // Some meters are read every other month.
  for (let day = 1; day <= 60; day++) {
    vi.useFakeTimers({ now: new Date(2027, 0, day), toFake: ['Date'] })
    const isBack = day % 20 === 0
    storage.set('userno', isBack ? '1001' : '1002')
    expect(await allUnsaved()).toMatchObject(isBack ? [{ typed: '475' }] : [])
  }
})

it('is told once, beside the reading that it corrects, where a colleague has the same task by now', async () => {
  const task = { clientId: 'a', isupload: 0 }
  const saved = { ...task, finished: 1, thisTO: '465', copyUser: '1001' }
  const open = { ...task, finished: 0, copyUser: '1002' }
  await onPhone('tb_task', open, saved, open)
  storage.set('userno', '1001')
  typedDraft('tb_task', task).keep({ thisTO: '475' })
  expect(await allUnsaved()).toMatchObject([{ typed: '475', saved: '465' }])
  typedDraft('tb_task', task).keep({ thisTO: '465' })
  expect(await allUnsaved(), 'he has put it right').toEqual([])
})
