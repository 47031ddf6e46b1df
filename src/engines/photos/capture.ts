import { atMost } from '@/common/atMost'
import {
  drawWatermark,
  newPhotoName,
  photoPath,
  findPhotoTask,
  photographed,
  PHOTO_NOT_SAVED,
  recordPhoto,
  type PhotographedMeter,
  type PhotoRecord,
} from '@/common/photos'
import { problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import type { ReadingTable } from '@/common/tasks'
import { takePhoto } from '@/platform/camera'
import { showLoading, toast, type Loading } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { sendPhoto } from './sending'

/** A task that is photographed; `table` when it is a review or a re-read, `place` where the phone finds itself. */
export type CapturedTask = PhotographedMeter & { table?: ReadingTable; place?: Promise<string> }
type Stored = (path: string) => void

/** The reader waits no longer for the place that is written on his photo. */
const LONGEST_SEARCH = 3000

/** Photographs a meter: watermark, file, record, and at once to the server. */
export async function myNewUpload(
  _: unknown,
  task: CapturedTask,
  callback?: Stored,
): Promise<void> {
  const photo = await takePhoto()
  if (!photo) return
  const loading = showLoading('制作水印中...')
  try {
    const place = await atMost(LONGEST_SEARCH, Promise.resolve(task.place))
    const image = await drawWatermark(photo, task, place).catch(() => undefined)
    if (image) await saveBaseImgFile(image, task, callback, loading)
    else toast('获取目标文件失败!')
  } finally {
    loading.close()
  }
}

export async function saveBaseImgFile(
  image: Blob,
  task: CapturedTask,
  callback?: Stored,
  loading?: Loading,
): Promise<void> {
  const name = newPhotoName(text(task.clientId))
  try {
    await files.save(photoPath(name), image)
  } catch (error) {
    return toast(problemText(error, '移动文件文件失败！'))
  }
  await afterCompress(photoPath(name), task, name, callback, loading)
}

/** Records a stored photo and sends it; the sending goes on while the reader works. */
export async function afterCompress(
  path: string,
  task: CapturedTask,
  name: string,
  callback?: Stored,
  loading?: Loading,
): Promise<void> {
  callback?.(path)
  const { table = 'tb_task', ...row } = task
  const { clientId, task: asked } = photographed(table, row)
  let photo: PhotoRecord
  try {
    // Some callers give only the texts for the watermark: then the photo belongs to the customer's own task.
    const found = await findPhotoTask(clientId, table, asked)
    photo = await recordPhoto(name, { clientId, task: found?.task, kind: 'zc', table })
  } catch (error) {
    // Nothing would ever send the file or clear it away.
    await files.remove(path).catch(() => {})
    return toast(problemText(error, PHOTO_NOT_SAVED))
  }
  loading?.close()
  toast('图片保存成功')
  void sendPhoto(photo, { clientId, fileType: 'jpg' })
}
