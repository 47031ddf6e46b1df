import { text } from '@/common/stored'
import { businessBase } from '@/http/address'
import { MIS_BASE } from '@/http/httpUtil'
import { identity, isOk, type MisReply } from '@/http/mis'
import { uploadFiles, type UploadedFile } from '@/http/upload'
import { files } from '@/platform/files'
import { markSent, type PhotoRecord } from './store'

export interface SendOptions {
  /** What stands for a company or user number that is not known. */
  unknown?: '' | '100'
  /** The task is with the server already: its photo goes to another address. */
  taskSent?: boolean
  /** Further fields of the form. */
  fields?: Record<string, string>
}

/** Photos that travel at the same time, whoever sends them. */
const AT_ONCE = 3
let travelling = 0
const waiting: (() => void)[] = []

async function inTurn<T>(work: () => Promise<T>): Promise<T> {
  if (travelling >= AT_ONCE) await new Promise<void>((start) => waiting.push(start))
  else travelling++
  try {
    return await work()
  } finally {
    // The place goes straight to the next in line.
    const next = waiting.shift()
    if (next) next()
    else travelling--
  }
}

/** Whether the server took the files: an answer alone says nothing. */
export function wasTaken(reply: { statusCode?: number; data: unknown }): boolean {
  if (reply.statusCode !== 200 || typeof reply.data !== 'object' || !reply.data) return false
  const body = reply.data as MisReply<{ sha1?: string }[]>
  return isOk(body) || (Array.isArray(body.data) && Boolean(text(body.data[0]?.sha1)))
}

/** Sends photos in one request and marks them; false when the server didn't take them. */
async function post(photos: readonly PhotoRecord[], options: SendOptions): Promise<boolean> {
  const parts: UploadedFile[] = []
  const found: PhotoRecord[] = []
  for (const photo of photos) {
    const file = await files.read(text(photo.ipath))
    if (!file) continue
    const name = photos.length > 1 ? `file[${parts.length}]` : 'file'
    parts.push({ name, file, filename: text(photo.iname).split('/').at(-1) ?? '' })
    found.push(photo)
  }
  if (!found.length) return false
  const { appId, ltdNo, userNo } = identity()
  const path = options.taskSent ? 'file/copyFileUpload' : 'file/upload'
  const reply = await uploadFiles(businessBase() + MIS_BASE + path, parts, {
    appId,
    ltdNo: ltdNo || (options.unknown ?? ''),
    userNo: userNo || (options.unknown ?? ''),
    filename: found.map((photo) => text(photo.iname)).join(','),
    ...options.fields,
  })
  if (!wasTaken(reply)) return false
  await markSent(found)
  return found.length === photos.length
}

/** Photos under way: whoever asks for one of them meanwhile waits for the same request. */
const underWay = new Map<string, Promise<boolean>>()

function start(photos: readonly PhotoRecord[], options: SendOptions): Promise<boolean> {
  const paths = photos.map((photo) => text(photo.ipath))
  const sending = inTurn(() => post(photos, options))
    .catch(() => false)
    .finally(() => paths.forEach((path) => underWay.delete(path)))
  for (const path of paths) underWay.set(path, sending)
  return sending
}

/** Sends one photo; true when the server has it. */
export function sendPhoto(photo: PhotoRecord, options: SendOptions = {}): Promise<boolean> {
  return underWay.get(text(photo.ipath)) ?? start([photo], options)
}

/** Sends each photo by itself and gives those that still wait; one that fails holds up no other. */
export async function sendPhotos(
  photos: readonly PhotoRecord[],
  options: SendOptions & { onProgress?(ended: number, all: number): void } = {},
): Promise<PhotoRecord[]> {
  let ended = 0
  const outcomes = await Promise.all(
    photos.map(async (photo) => {
      const sent = await sendPhoto(photo, options)
      options.onProgress?.(++ended, photos.length)
      return sent
    }),
  )
  return photos.filter((_, index) => !outcomes[index])
}

/** Sends all photos in one request; true when the server has them all. */
export async function sendTogether(
  photos: readonly PhotoRecord[],
  options: SendOptions = {},
): Promise<boolean> {
  const sent = await Promise.all(photos.map((photo) => underWay.get(text(photo.ipath))))
  const rest = photos.filter((_, index) => !sent[index])
  return !rest.length || start(rest, options)
}
