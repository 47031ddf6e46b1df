import { isStored, uploadPhotos, type PhotoUpload } from '@/api/file'
import { text } from '@/common/stored'
import { identity } from '@/http/mis'
import { files } from '@/platform/files'
import type { PhotoRecord } from './record'
import { markSent } from './store'

export interface SendOptions extends Pick<PhotoUpload, 'taskSent' | 'clientId' | 'fileType'> {
  /** What stands for a company or user number that is not known. */
  unknown?: '' | '100'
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

/** Sends photos in one request and marks them; false when the server didn't take them all. */
async function post(
  photos: readonly PhotoRecord[],
  { unknown = '', ...options }: SendOptions,
): Promise<boolean> {
  const read = photos.map(async (photo) => ({ photo, file: await files.read(text(photo.ipath)) }))
  const found = (await Promise.all(read)).flatMap(({ photo, file }) =>
    file ? [{ photo, file, filename: text(photo.iname) }] : [],
  )
  if (!found.length) return false
  const { ltdNo, userNo } = identity()
  const reply = await uploadPhotos(found, {
    ltdNo: ltdNo || unknown,
    userNo: userNo || unknown,
    ...options,
  })
  if (!isStored(reply, found.length)) return false
  await markSent(found.map(({ photo }) => photo))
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
  { onProgress, ...options }: SendOptions & { onProgress?(ended: number, all: number): void } = {},
): Promise<PhotoRecord[]> {
  let ended = 0
  onProgress?.(ended, photos.length)
  const outcomes = await Promise.all(
    photos.map(async (photo) => {
      const sent = await sendPhoto(photo, options)
      onProgress?.(++ended, photos.length)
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
