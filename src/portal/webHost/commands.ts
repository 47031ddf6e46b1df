import { takePhoto } from '@/platform/camera'
import { toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { getLocation } from '@/platform/location'
import { navigation } from '@/platform/navigation'
import { keepResults } from '../supply/keepResults'

/** What a page in the app asks for. */
export interface BridgeMessage {
  cmd?: unknown
  key?: unknown
  data?: { key?: unknown; subtaskId?: unknown; submitResults?: unknown }
}

export interface Asked {
  message: BridgeMessage
  /** Calls a function of the asking page. */
  call(name: string, argument: unknown): void
  /** Sends what was kept, now or once there is a network. */
  sendSupply(): void
}

export type Command = (asked: Asked) => void | Promise<void>

export const back: Command = () => navigation.back()

export const toWorkbench: Command = () => navigation.relaunch('/pages/newPages/business/index')

/** One photo for the slot that the page names. */
export const upload: Command = async ({ message: { key }, call }) => {
  const photo = await takePhoto()
  if (!photo) return
  const url = await dataUrl(photo)
  const record = { path: url, size: photo.size, type: photo.type }
  const imgData = { tempFilePaths: [url], tempFiles: [record] }
  call(`setImg${key}`, JSON.stringify({ url, imgData, key }))
}

/** One photo that also stays on the phone until the results of the inspection are sent. */
export const uploadAndKeep: Command = async ({ message: { data }, call }) => {
  const photo = await takePhoto()
  if (!photo) return
  const localUrl = `_doc/supply/${Date.now()}.${photo.type === 'image/png' ? 'png' : 'jpg'}`
  await files.save(localUrl, photo)
  call('setImg', JSON.stringify({ url: await dataUrl(photo), localUrl, key: data?.key }))
}

export const getPosition: Command = async ({ call }) => {
  try {
    call('setPosition', JSON.stringify(await getLocation()))
  } catch (error) {
    console.error(error)
  }
}

export const inspectData: Command = async ({ message: { data }, sendSupply }) => {
  try {
    await keepResults(String(data?.subtaskId), data?.submitResults)
  } catch (error) {
    toast('保存失败，请重试')
    throw error
  }
  sendSupply()
}

function dataUrl(photo: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(photo)
  })
}
