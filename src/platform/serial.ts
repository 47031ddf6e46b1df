/**
 * Bluetooth devices with a serial port, such as receipt printers. The browser shows its own list of
 * devices once; a device that the user chose there stays allowed, and opens again without asking.
 */
const SERIAL_PORT_PROFILE = '00001101-0000-1000-8000-00805f9b34fb'

export interface SerialLink {
  write(data: Uint8Array): Promise<void>
  close(): Promise<void>
}

const canUseSerial = () => 'serial' in navigator

/** The devices that the user has allowed, in the browser's order; a page learns no name or address. */
const knownPorts = async (): Promise<SerialPort[]> =>
  canUseSerial() ? navigator.serial.getPorts() : []

/** Lets the user choose a device, so it must follow a tap; undefined when he chooses none. */
async function choosePort(): Promise<SerialPort | undefined> {
  if (!canUseSerial()) return undefined
  try {
    return await navigator.serial.requestPort({
      allowedBluetoothServiceClassIds: [SERIAL_PORT_PROFILE],
      filters: [{ bluetoothServiceClassId: SERIAL_PORT_PROFILE }],
    })
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotFoundError') return undefined
    throw error
  }
}

/** Connects; rejects when the device is off, out of reach or in use. */
async function openPort(port: SerialPort): Promise<SerialLink> {
  if (!port.writable) await port.open({ baudRate: 9600 })
  return {
    async write(data) {
      if (!port.writable) throw new Error('The device is no longer connected')
      const writer = port.writable.getWriter()
      try {
        await writer.write(data)
      } finally {
        writer.releaseLock()
      }
    },
    close: () => port.close(),
  }
}

export const serial = {
  available: canUseSerial,
  known: knownPorts,
  choose: choosePort,
  open: openPort,
}
