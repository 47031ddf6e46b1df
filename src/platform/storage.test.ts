// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { storage, StorageFullError } from './storage'

vi.hoisted(() => {
  const values = new Map<string, string>()
  const smallPhone = {
    getItem: (key: string) => values.get(key) ?? null,
    setItem(key: string, value: string) {
      if (value.length > 50) throw new DOMException('full', 'QuotaExceededError')
      values.set(key, value)
    },
    removeItem: (key: string) => values.delete(key),
  }
  Object.defineProperty(window, 'localStorage', { value: smallPhone })
})

it.each([['text'], ['1'], [1], [true], [false], [''], [null], [{ a: [1] }]])(
  'keeps the type of %j',
  (value) => {
    storage.set('key', value)
    expect(storage.get('key')).toEqual(value)
  },
)

it('says that the phone is full, and keeps the old value', () => {
  storage.set('key', 'old')
  expect(() => storage.set('key', 'new'.repeat(50))).toThrow(StorageFullError)
  expect(storage.get('key')).toBe('old')
})
