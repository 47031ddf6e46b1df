import { computed, shallowRef } from 'vue'
import { serial, type SerialDevice, type SerialLink } from '@/platform/serial'
import type { Bytes } from './printerCommands'

/**
 * The one printer of the app and the one link to it. The link outlives the page that made it. Nothing here speaks to
 * the reader: how much he is told differs from page to page.
 */
const device = shallowRef<SerialDevice>()
const link = shallowRef<SerialLink>()
let connecting: Promise<boolean> | undefined

async function connect(): Promise<boolean> {
  await bluetooth_list()
  const tried = device.value
  if (!tried) return false
  const isTried = () => device.value === tried
  const opened = await serial
    .open(tried, () => isTried() && (link.value = undefined))
    .catch(() => undefined)
  if (isTried()) {
    link.value = opened
    return opened !== undefined
  }
  // Another one was chosen meanwhile: a printer that is off takes long to say so.
  opened?.close().catch(() => {})
  return print_bluetooth()
}

/** Looks up which printer the reader has chosen. */
async function bluetooth_list(): Promise<void> {
  device.value = await serial.chosen()
}

/** Connects the chosen printer and tells whether it is there. Who asks meanwhile gets the same answer. */
function print_bluetooth(): Promise<boolean> {
  if (link.value) return Promise.resolve(true)
  if (connecting) return connecting
  const attempt = connect().finally(() => {
    if (connecting === attempt) connecting = undefined
  })
  return (connecting = attempt)
}

async function hideBluetooth(): Promise<void> {
  const closing = link.value
  link.value = undefined
  // A printer that has gone away can't be closed any more.
  await closing?.close().catch(() => {})
}

export const printer = {
  /** Why this phone can't print at all; '' where it can. */
  impossible: () =>
    serial.available() ? '' : '此浏览器不能连接蓝牙打印机，请在安卓手机上用新版 Chrome 打开。',
  /** The reader has chosen a printer. */
  chosen: computed(() => device.value !== undefined),
  connected: computed(() => link.value !== undefined),
  bluetooth_list,
  print_bluetooth,
  hideBluetooth,

  /** Lets the reader choose a printer in place of the one before. False when he chose none. */
  async choose(): Promise<boolean> {
    const chosen = await serial.choose()
    if (!chosen) return false
    if (chosen !== device.value) {
      void hideBluetooth()
      device.value = chosen
      connecting = undefined
    }
    return true
  },

  /** Writes one after the other. Rejects when the printer goes away; the link is closed then. */
  async write(writes: readonly Bytes[]): Promise<void> {
    try {
      for (const data of writes) {
        if (!link.value) throw new Error('The printer is no longer connected')
        await link.value.write(data)
      }
    } catch (error) {
      await hideBluetooth()
      throw error
    }
  },
}
