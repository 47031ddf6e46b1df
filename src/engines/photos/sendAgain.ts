import { listPhotos, media } from '@/common/photos'
import { toast } from '@/platform/dialogs'
import type { Photo } from './photoSet'
import { photoOutbox } from './sending'

/** Sends the photos of a form that didn't get through when they were taken. */
export async function sendAgain(
  photos: readonly Photo[],
  details?: Parameters<typeof photoOutbox>[0],
): Promise<void> {
  const waiting = photos.filter(({ state }) => state === 'waiting')
  for (const photo of waiting) photo.state = 'sending'
  const { message } = await photoOutbox(details).send({
    sql: 'ipath in (select value from json_each(?))',
    values: [JSON.stringify(waiting.map(({ path }) => path))],
  })
  const left = new Set(
    (await listPhotos({ sent: false, imgtypes: media.all })).map(({ ipath }) => ipath),
  )
  for (const photo of waiting) photo.state = left.has(photo.path) ? 'waiting' : 'sent'
  const isDone = waiting.every(({ state }) => state === 'sent')
  toast(isDone ? '图片已上传完毕' : message || '上传失败')
}
