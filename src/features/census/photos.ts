import { listPhotos } from '@/common/photos'
import { photoOutbox, type Photo } from '@/engines/photos'
import { toast } from '@/platform/dialogs'

/** Sends the photos of a customer that didn't get through when they were taken. */
export async function sendAgain(clientId: string, photos: readonly Photo[]): Promise<void> {
  const waiting = photos.filter(({ state }) => state === 'waiting')
  for (const photo of waiting) photo.state = 'sending'
  const { message } = await photoOutbox({ unknown: '100' }).send({
    sql: 'clientId = ?',
    values: [clientId],
  })
  const left = new Set((await listPhotos({ clientId, sent: false })).map(({ iname }) => iname))
  for (const photo of waiting) photo.state = left.has(photo.name) ? 'waiting' : 'sent'
  toast(left.size ? message || '上传失败' : '图片已上传完毕')
}
