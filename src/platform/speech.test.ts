import { afterEach, expect, it, vi } from 'vitest'
import { listen } from './speech'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('listens no longer to a recogniser that never answers', async () => {
  vi.useFakeTimers()
  class Mute extends EventTarget {
    start() {}
    stop() {}
  }
  vi.stubGlobal('window', { SpeechRecognition: Mute })
  const said = listen()
  await vi.advanceTimersByTimeAsync(13_000)
  expect(await said).toBeUndefined()
})
