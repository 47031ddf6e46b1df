import { afterEach, expect, test, vi } from 'vitest'
import { serial } from './serial'

/** A port as the browser gives it, to a printer that takes data only while it has paper. */
class Port extends EventTarget {
  hasPaper = true
  readonly paper: number[] = []
  private isOpen = false
  private stream: WritableStream<Uint8Array> | null = null

  get writable() {
    if (!this.isOpen) return null
    this.stream ??= new WritableStream({
      write: (bytes) => (this.hasPaper ? void this.paper.push(...bytes) : new Promise(() => {})),
      close: () => void (this.stream = null),
    })
    return this.stream
  }
  async open() {
    if (this.isOpen) throw new DOMException('The port is already open.', 'InvalidStateError')
    this.isOpen = true
  }
  async close() {
    if (this.stream?.locked) throw new TypeError('Cannot cancel a locked stream')
    this.isOpen = false
    this.stream = null
  }
}

afterEach(() => vi.useRealTimers())

test('a printer without paper is given up after a while, and prints again once it has some', async () => {
  const port = new Port()
  const device = port as unknown as Parameters<typeof serial.open>[0]
  const link = await serial.open(device, () => {})
  await link.write(Uint8Array.of(1, 2))

  vi.useFakeTimers()
  port.hasPaper = false
  const stuck = expect(link.write(Uint8Array.of(3))).rejects.toThrow('does not answer')
  await vi.advanceTimersByTimeAsync(20_000)
  await stuck
  await link.close()

  port.hasPaper = true
  const again = await serial.open(device, () => {})
  await again.write(Uint8Array.of(4))
  expect(port.paper).toEqual([1, 2, 4])
})
