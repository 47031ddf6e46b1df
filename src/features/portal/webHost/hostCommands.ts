import { newInspectionPath } from '@/common/photos'
import { text } from '@/common/stored'
import { keepResults } from '@/features/supplyInspection'
import { takePhoto } from '@/platform/camera'
import { toast } from '@/platform/dialogs'
import { files, toDataUrl } from '@/platform/files'
import { shrinkImage } from '@/platform/image'
import { getLocation } from '@/platform/location'
import { navigation } from '@/platform/navigation'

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
export const photoForSlot: Command = async ({ message: { key }, call }) => {
  const photo = await takePhoto()
  if (!photo) return
  const url = await toDataUrl(photo)
  const record = { path: url, size: photo.size, type: photo.type }
  const imgData = { tempFilePaths: [url], tempFiles: [record] }
  call(`setImg${key}`, JSON.stringify({ url, imgData, key }))
}

/** Enough to read a gauge, small enough for a slow network. */
const SMALLER = { longest: 1600, quality: 0.8 }

/** One photo that also stays on the phone until the results of the inspection are sent. */
export const uploadAndKeep: Command = async ({ message: { data }, call }) => {
  const taken = await takePhoto()
  if (!taken) return
  const photo = await shrinkImage(taken, SMALLER).catch(() => taken)
  const localUrl = newInspectionPath()
  await files.save(localUrl, photo)
  call('setImg', JSON.stringify({ url: await toDataUrl(photo), localUrl, key: data?.key }))
}

export const getPosition: Command = async ({ call }) => {
  try {
    call('setPosition', JSON.stringify(await getLocation()))
  } catch (error) {
    console.error(error)
  }
}

/** Keeps what was found at a pump house and sends it. Only a list of fields could ever be sent. */
export const inspectData: Command = async ({ message: { data }, sendSupply }) => {
  const id = text(data?.subtaskId)
  const results = data?.submitResults
  if (!id || !Array.isArray(results)) return toast('巡检结果不完整，未保存')
  try {
    await keepResults(id, results)
  } catch (error) {
    toast('保存失败，请重试')
    throw error
  }
  sendSupply()
}
