import { afterEach, expect, it, vi } from 'vitest'
import { isIphone } from './phone'

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['an iPad', { maxTouchPoints: 5 }, true],
  ['the worker of an iPad', {}, true],
  ['a Mac', { maxTouchPoints: 0 }, false],
])('takes %s for what it is', (_, told, is) => {
  vi.stubGlobal('navigator', {
    userAgent: 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)',
    ...told,
  })
  expect(isIphone()).toBe(is)
})
