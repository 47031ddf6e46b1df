import { afterEach, expect, it, vi } from 'vitest'
import { listen } from './speech'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it.each([
  ['network', undefined],
  ['no-speech', ''],
])('tells after the error "%s" whether anybody listened', async (error, said) => {
  class Deaf extends EventTarget {
    start() {
      this.dispatchEvent(Object.assign(new Event('error'), { error }))
      this.dispatchEvent(new Event('end'))
    }
    stop() {}
  }
  vi.stubGlobal('window', { SpeechRecognition: Deaf })
  expect(await listen(0)).toBe(said)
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
