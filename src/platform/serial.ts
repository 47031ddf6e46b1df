/**
 * A Bluetooth device with a serial port, such as a receipt printer. The browser lists the devices by name when
 * the user chooses one; the app gets the device itself, without name or address. It may open that one again later
 * without asking. Only the last choice is kept, since nothing would tell two of them apart.
 */

const SERIAL_PORT_PROFILE = '00001101-0000-1000-8000-00805f9b34fb'

/** How long each may take, in ms. A printer without paper, for one, stays connected but takes no more data. */
const limits = { open: 20_000, write: 15_000, close: 3_000 }

export type SerialDevice = SerialPort

export interface SerialLink {
  /** Settles once the data has left the phone; rejects when the device is gone or takes nothing any more. */
  write(data: Uint8Array<ArrayBuffer>): Promise<void>
  close(): Promise<void>
}

const canUseSerial = () => 'serial' in navigator

async function chosenDevice(): Promise<SerialDevice | undefined> {
  return canUseSerial() ? (await navigator.serial.getPorts()).at(-1) : undefined
}

/** Lets the user choose a device, so it must follow a tap; undefined when he chooses none. */
async function chooseDevice(): Promise<SerialDevice | undefined> {
  if (!canUseSerial()) return undefined
  try {
    const chosen = await navigator.serial.requestPort({
      allowedBluetoothServiceClassIds: [SERIAL_PORT_PROFILE],
      filters: [{ bluetoothServiceClassId: SERIAL_PORT_PROFILE }],
    })
    const others = (await navigator.serial.getPorts()).filter((port) => port !== chosen)
    await Promise.all(others.map((port) => port.forget()))
    return chosen
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotFoundError') return undefined
    throw error
  }
}

/** Connects; rejects when the device is off, out of reach or in use. `onLost` tells that it went away by itself. */
async function openDevice(port: SerialDevice, onLost: () => void): Promise<SerialLink> {
  if (!port.writable) await within(limits.open, port.open({ baudRate: 9600 }))
  port.addEventListener('disconnect', onLost, { once: true })
  return {
    async write(data) {
      if (!port.writable) throw new Error('The device is no longer connected')
      const writer = port.writable.getWriter()
      try {
        // Only closing the stream waits until the data has left the phone; the port then offers a new one.
        await within(limits.write, Promise.all([writer.write(data), writer.close()]))
      } catch (error) {
        writer.abort().catch(() => {})
        throw error
      } finally {
        writer.releaseLock()
      }
    },
    async close() {
      port.removeEventListener('disconnect', onLost)
      await within(limits.close, port.close())
    },
  }
}

async function within<T>(limit: number, work: Promise<T>): Promise<T> {
  let clock: ReturnType<typeof setTimeout> | undefined
  const tooLong = new Promise<never>((_, reject) => {
    clock = setTimeout(() => reject(new Error('The device does not answer')), limit)
  })
  return Promise.race([work, tooLong]).finally(() => clearTimeout(clock))
}

export const serial = {
  available: canUseSerial,
  chosen: chosenDevice,
  choose: chooseDevice,
  open: openDevice,
}
