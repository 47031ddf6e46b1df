import { expect, test, vi } from 'vitest'
import { serial, type SerialDevice, type SerialLink } from '@/platform/serial'
import { printer } from './printer'

const named = (name: string) => name as unknown as SerialDevice
const link = (): SerialLink => ({ write: async () => {}, close: vi.fn(async () => {}) })

test('another printer connects at once while the former one is still being tried', async () => {
  let chosen = named('off')
  let answer = (_: SerialLink) => {}
  const former = link()
  vi.spyOn(serial, 'chosen').mockImplementation(async () => chosen)
  vi.spyOn(serial, 'choose').mockImplementation(async () => (chosen = named('on')))
  vi.spyOn(serial, 'open').mockImplementation((device) =>
    device === named('on') ? Promise.resolve(link()) : new Promise((go) => (answer = go)),
  )

  const waiting = printer.print_bluetooth()
  await vi.waitFor(() => expect(serial.open).toHaveBeenCalledOnce())
  expect(await printer.choose()).toBe(true)
  expect(await printer.print_bluetooth()).toBe(true)
  expect(printer.connected.value).toBe(true)

  // The former one is there after all: it is let go, and whoever waited for it has the new one.
  answer(former)
  expect(await waiting).toBe(true)
  expect(former.close).toHaveBeenCalledOnce()
  expect(printer.connected.value).toBe(true)
})
