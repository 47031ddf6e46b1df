import { afterEach, expect, it, vi } from 'vitest'
import { messenger } from './messenger'

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['android', [[{ title: '抄表任务' }]]],
  ['notInDingTalk', []],
])('on the platform %s DingTalk is told %j', (platform, told) => {
  const setTitle = vi.fn()
  vi.stubGlobal('window', { dd: { env: { platform }, biz: { navigation: { setTitle } } } })
  messenger.setTitle('抄表任务')
  expect(setTitle.mock.calls).toEqual(told)
})
