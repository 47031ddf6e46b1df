import { countPhotos, listPhotos, sendPhotos, withoutLostPhotos } from '@/common/photos'
import { alert, confirm, toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import type { UploadResult } from '@/features/reading'
import { oneAtATime } from '../oneAtATime'
import { everyReading, type ResultUpload } from './kinds'

export interface UploadProgress {
  text: string
  place?: number
  total?: number
}

const results = oneAtATime<UploadProgress>()
/** Photos travel beside the results: a hundred of them on a slow network must not hold up a reading. */
const photos = oneAtATime<UploadProgress>()

/** The uploads that run, whichever page began them. */
export const runningUpload = results.running
export const runningPhotos = photos.running

export function uploadResults(upload: ResultUpload): Promise<void> {
  return results.alone({ text: upload.running }, () => sendAndTell(upload))
}

async function sendAndTell(upload: ResultUpload, saidBefore: string[] = []): Promise<void> {
  const result = await upload.send()
  const words = wordsOf(upload, result)
  // A new note takes the place of the last one, which nobody has had time to read.
  const said = words ? [...saidBefore, words] : saidBefore
  const icon = result.outcome === 'taken' ? upload.taken.icon : undefined
  if (words) toast(said.join('\n'), { icon })
  if (result.outcome === 'someRefused') tellRefused(result)
  const failed = result.outcome === 'refused' || result.outcome === 'noAnswer'
  if (upload.followedBy && !failed) await sendAndTell(upload.followedBy, said)
}

function wordsOf(upload: ResultUpload, { outcome, message }: UploadResult): string | undefined {
  if (outcome === 'nothing') return upload.nothing
  if (outcome === 'taken') return upload.taken.text
  if (outcome === 'refused') return upload.refused ?? message
  return outcome === 'noAnswer' ? message : undefined
}

function tellRefused({ message, refused }: UploadResult): void {
  const customers = refused.map((clientId) => `'${clientId}'`).join()
  const content = `上传成功,${message},总表户号未上传,户号:${customers}`
  void alert({ title: '提示', content })
}

/** Sends every photo that waits, of readings and of meter changes. */
export async function uploadPhotos(): Promise<void> {
  if (networkType() === 'none') return toast('未检测到网络，请先确认！ ')
  const text = '图片上传中，请稍等'
  return photos.alone({ text }, async (reached) => {
    const unsent = await listPhotos({ sent: false, imgtypes: ['jpg', 'changejpg'] })
    if (!unsent.length) return toast('暂无照片上传', { icon: 'success' })
    const waiting = await withoutLostPhotos(unsent)
    if (!waiting.length) return
    const onProgress = (place: number, total: number) => reached({ text, place, total })
    const left = await sendPhotos(waiting, { unknown: '100', onProgress })
    toast(left.length ? `${left.length}张图片未上传成功，请稍后再试` : '图片已上传完毕')
  })
}

/** Sends the readings once the reader has agreed, and knows of photos that still wait. */
export async function uploadReadings(): Promise<void> {
  const title = '提示'
  if (!(await confirm({ title, content: '是否上传已抄表数据' }))) return
  const { waiting } = await countPhotos()
  const content = '检测到有照片未上传完，是否提交数据'
  if (!waiting || (await confirm({ title, content }))) await uploadResults(everyReading)
}
