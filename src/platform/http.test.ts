import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { counted, isAtRest } from './atRest'
import { clockIsOff } from './clock'
import { send } from './http'
import { storage, StorageFullError } from './storage'

/** A request in the hands of the test. */
const line = {
  upload: {} as { onprogress?(progress: object): void },
  open() {},
  setRequestHeader: vi.fn(),
  send() {},
  abort: vi.fn(),
  onload() {},
  onloadend() {},
  status: 200,
  responseText: '{"code":200}',
  getAllResponseHeaders: () => '',
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('XMLHttpRequest', function () {
    return line
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const photo = { url: '/upload', method: 'POST', header: {}, body: new FormData(), timeout: 60_000 }

it('gives a slow line the time that it needs, as long as something moves', async () => {
  const shares: number[] = []
  const answer = send({ ...photo, onProgress: (share) => shares.push(share) })
  for (const loaded of [1, 2, 3, 4]) {
    vi.advanceTimersByTime(50_000)
    line.upload.onprogress!({ lengthComputable: true, loaded, total: 4 })
  }
  vi.advanceTimersByTime(50_000)
  line.onload()
  expect(await answer).toMatchObject({ statusCode: 200, data: { code: 200 } })
  expect(shares).toEqual([0.25, 0.5, 0.75, 1])
})

it('leaves a photo that the phone took at once the time to get through', async () => {
  const answer = send(photo)
  line.upload.onprogress!({ lengthComputable: true, loaded: 600_000, total: 600_000 })
  vi.advanceTimersByTime(120_000)
  line.onload()
  expect(await answer).toMatchObject({ statusCode: 200 })
})

it('gives up a line on which nothing moves', async () => {
  const answer = send(photo)
  vi.advanceTimersByTime(60_000)
  expect(await answer).toMatchObject({ errMsg: 'request:fail timeout' })
  expect(line.abort).toHaveBeenCalledOnce()
})

it('hears when the browser gives up a connection by itself, which is no error to it', async () => {
  const answer = send(photo)
  line.onloadend()
  expect(await answer).toMatchObject({ errMsg: expect.stringContaining('network') })
})

it('holds up another window while something moves or is stored, not while a server is silent', async () => {
  const answer = send(photo)
  for (const loaded of [1, 2, 3]) {
    vi.advanceTimersByTime(4000)
    line.upload.onprogress!({ lengthComputable: true, loaded, total: 3 })
    expect(isAtRest()).toBe(false)
  }
  const stored = counted(new Promise((done) => setTimeout(done, 7000)))
  vi.advanceTimersByTime(6000)
  expect(isAtRest()).toBe(false)
  vi.advanceTimersByTime(1000)
  await stored
  vi.advanceTimersByTime(6000)
  expect(isAtRest()).toBe(true)
  line.onload()
  await answer
})

it('numbers what must not be done twice, each time anew, for its own web server alone', async () => {
  const decision = { url: '/workflow/dealBill', method: 'POST', header: {}, once: true }
  const elsewhere = { ...decision, url: 'https://engine.example/dealBill' }
  const numbers = [decision, decision, elsewhere, photo].map((request) => {
    line.setRequestHeader.mockClear()
    void send(request)
    return new Map(line.setRequestHeader.mock.calls as [string, string][]).get('X-Once')
  })
  expect(numbers).toEqual([expect.any(String), expect.any(String), undefined, undefined])
  expect(numbers[0]).not.toBe(numbers[1])
})

describe("a guest network's page", () => {
  const page = '\n<!DOCTYPE html><title>Wi-Fi</title>'
  const bytes = (text: string) => new TextEncoder().encode(text).buffer
  const ask = async (answered: object, responseType?: 'arraybuffer') => {
    const usual = { ...line }
    const answer = send({ url: '/orders', method: 'GET', header: {}, responseType })
    Object.assign(line, answered).onload()
    Object.assign(line, usual)
    return answer
  }

  it('is no answer', async () => {
    const none = { data: undefined, header: {}, errMsg: expect.any(String) }
    expect(await ask({ responseText: page })).toEqual(none)
    expect(await ask({ response: bytes(page) }, 'arraybuffer')).toEqual(none)
  })

  it('is told from a picture that its server calls a page', async () => {
    const getAllResponseHeaders = () => 'content-type: text/html'
    const picture = { response: bytes('\x89PNG'), getAllResponseHeaders }
    expect(await ask(picture, 'arraybuffer')).toMatchObject({ data: picture.response })
  })
})

it('gives the answer also when the full phone can keep no note about its clock', async () => {
  vi.setSystemTime('2026-06-17T08:00:00Z')
  vi.spyOn(line, 'getAllResponseHeaders').mockReturnValue('date: Thu, 18 Jun 2026 08:00:00 GMT')
  const full = vi.spyOn(storage, 'set').mockImplementation((key) => {
    throw new StorageFullError(key)
  })
  const answer = send(photo)
  line.onload()
  expect(await answer).toMatchObject({ statusCode: 200 })
  full.mockRestore()
})

it.each([
  ['2026-06-18T08:11:00Z', true],
  ['2026-06-18T08:09:00Z', false],
  ['2026-06-17T08:00:00Z', true],
])(
  "a server's time tells whether the phone's clock, which says %s, is off: %s",
  async (now, isOff) => {
    vi.setSystemTime(now)
    vi.spyOn(line, 'getAllResponseHeaders').mockReturnValue('date: Thu, 18 Jun 2026 08:00:00 GMT')
    const answer = send(photo)
    line.onload()
    await answer
    expect(clockIsOff()).toBe(isOff)
  },
)
