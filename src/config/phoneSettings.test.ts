import { expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { isSwitchedOn, switchSetting } from './phoneSettings'

it.each([
  ['isUploadCopyMeter', [true, 'true', '1'], [undefined, false, 'false', '']],
  ['isAutoCopyMeter', ['2', 2], [undefined, '1', true]],
] as const)('knows %s as on by %j, as off by %j', (key, on, off) => {
  const told = (kept: unknown) => (storage.set(key, kept), isSwitchedOn(key))
  expect([...on, ...off].filter(told)).toEqual(on)
  switchSetting(key, true)
  expect(isSwitchedOn(key)).toBe(true)
  switchSetting(key, false)
  expect(isSwitchedOn(key)).toBe(false)
})
