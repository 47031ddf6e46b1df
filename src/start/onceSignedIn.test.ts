import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { onceSignedIn } from './onceSignedIn'

const phone = { onLine: true }

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', phone)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('waits for a user and a network, and then runs once for each of them', () => {
  const upload = vi.fn()
  onceSignedIn(upload)
  vi.advanceTimersByTime(30_000)
  storage.set('hasLogin', true)
  phone.onLine = false
  vi.advanceTimersByTime(30_000)
  expect(upload).not.toHaveBeenCalled()

  phone.onLine = true
  vi.advanceTimersByTime(10_000)
  expect(upload).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(60_000)
  expect(upload).toHaveBeenCalledOnce()

  storage.set('userno', '1002')
  vi.advanceTimersByTime(60_000)
  expect(upload).toHaveBeenCalledTimes(2)
})
