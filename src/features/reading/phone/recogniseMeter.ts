import { recognitionLogin, scanWaterMeter } from '@/api/recognition'
import { listPhotos, PHOTO_NOT_SAVED, photographed, savePhoto } from '@/common/photos'
import { problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import { sendPhoto } from '@/engines/photos'
import { isUnanswered } from '@/http/attempt'
import { isWordless } from '@/http/failure'
import { pickImages } from '@/platform/camera'
import { shrinkImage } from '@/platform/image'
import { toast, withLoading } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { networkType } from '@/platform/network'
import { storage, storedText } from '@/platform/storage'
import type { ReadingTable, TaskRow } from '../row'
import type { PhotoRules } from './services'

/** The service takes smaller files only. */
const TOO_LARGE = 300 * 1024
/** Enough to read a dial that fills a third of the picture. */
const SMALLER = { longest: 1280, quality: 0.7 }

/** Signs in to the service that reads dials. Gives its reason when it refuses, which is empty when it doesn't answer. */
export async function getAppToken(): Promise<string | undefined> {
  const reply = await recognitionLogin().catch((error: Error) => ({
    status: '400',
    message: isUnanswered(error) || isWordless(error) ? '' : error.message,
    token: undefined,
  }))
  if (reply.token) storage.set('authToken', reply.token)
  return reply.token ? undefined : text(reply.message)
}

/** Photographs a dial, keeps the picture as a photo of the reading and gives what the service reads on it. */
export async function recogniseMeter(
  table: ReadingTable,
  row: TaskRow,
  { leastSure }: Pick<PhotoRules, 'leastSure'> = {},
): Promise<number | undefined> {
  // Before the reader takes a photo for nothing.
  if (networkType() === 'none') return refuse('网络异常，请稍后修改')
  const [picked] = await pickImages({ count: 1 })
  if (!picked) return undefined
  const picture = await smallEnough(picked)
  if (!picture) return refuse('图片超过限制，请手动抄表！')

  const clientId = text(row.clientId)
  const kept = savePhoto(picture, { ...photographed(table, row), kind: 'zc' })
  // The photo travels while its dial is read; without an answer it waits for the bulk upload.
  const sent = kept.then((photo) => sendPhoto(photo, { clientId }))
  sent.then(
    (taken) => taken === false && toast('照片上传失败'),
    (error) => toast(problemText(error, PHOTO_NOT_SAVED)),
  )
  const photo = await kept.catch(() => undefined)
  if (!photo) return undefined
  // The reader may type meanwhile.
  toast('识别中...')
  return read(picture, text(photo.iname), leastSure)
}

/** Gives what the service reads on the task's latest photo. Without a network the reader types. */
export async function readLastPhoto(
  table: ReadingTable,
  row: TaskRow,
): Promise<number | undefined> {
  const photo = (await listPhotos({ ...photographed(table, row), kind: 'zc' })).at(-1)
  const kept = photo && (await files.read(text(photo.ipath)))
  if (!kept || networkType() === 'none') return undefined
  return withLoading('识别中...', async () => {
    const picture = await smallEnough(kept)
    return picture && read(picture, text(photo.iname))
  })
}

async function smallEnough(picture: Blob): Promise<Blob | undefined> {
  const small =
    picture.size < TOO_LARGE ? picture : await shrinkImage(picture, SMALLER).catch(() => picture)
  return small.size < TOO_LARGE ? small : undefined
}

/** A service that gives no reason leaves the reader to type. */
function refuse(reason: string): undefined {
  toast(reason || '识别失败，请手动抄表！')
}

async function read(picture: Blob, name: string, leastSure = 0): Promise<number | undefined> {
  const scan = () => scanWaterMeter(picture, name.split('/').at(-1)!, storedText('authToken'))
  let reply = await scan()
  // The token has run out, or there was no network when the screen opened.
  if (reply.statusCode === 401) {
    const refusal = await getAppToken()
    if (refusal !== undefined) return refuse(refusal)
    reply = await scan()
  }
  if (reply.statusCode === 401) return refuse(text(reply.data?.message))
  if (Number(reply.data?.waterProb) < leastSure) return refuse('解析失败')
  // Only the whole cubic metres count.
  const reading = parseInt(text(reply.data?.waterNum), 10)
  return Number.isNaN(reading) ? refuse('') : reading
}
