import { countPhotos, listPhotos, media, withoutLostPhotos } from '@/common/photos'
import { awaitedWords, countLeft, withReason, type Sent } from '@/engines/outbox'
import { tenAtMost } from '@/common/tenAtMost'
import { photoOutbox, SENDING_PHOTOS, tellPhotosLeft } from '@/engines/photos'
import { alert, confirm, toast } from '@/platform/dialogs'
import { iconFor } from '@/platform/dialogs/iconFor'
import { networkType } from '@/platform/network'
import { oneAtATime } from '@/common/oneAtATime'
import { everyReading, type ResultUpload } from './uploads'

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
  const sent = await upload.send()
  const photos = upload.hasPhotos && sent.taken ? await photosLeft() : undefined
  const words = [wordsOf(upload, sent), awaitedWords(sent), photos].filter(
    (each) => each !== undefined,
  )
  // A toast replaces the one before, so it repeats what nobody has had time to read.
  const said = [...saidBefore, ...words]
  const isDone = sent.taken && !sent.left.length
  const icon = isRefused(sent) ? 'fail' : isDone ? upload.taken.icon : undefined
  if (words.length) toast(said.join('\n'), { icon })
  tellRefused(sent)
  if (upload.followedBy && !isRefused(sent)) await sendAndTell(upload.followedBy, said)
}

async function photosLeft(): Promise<string | undefined> {
  const { waiting } = await countPhotos()
  return waiting ? `还有${waiting}张照片未上传` : undefined
}

/** Nothing was taken, and the server or the network gave a reason for all of it. */
const isRefused = ({ taken, named, message }: Sent) => !taken && !named.length && message !== ''

function wordsOf(upload: ResultUpload, sent: Sent): string | undefined {
  if (isRefused(sent)) return sent.unanswered ? sent.message : (upload.refused ?? sent.message)
  if (sent.named.length) return undefined
  if (sent.unanswered) return countLeft(sent, '条', sent.message)
  if (sent.taken) return upload.taken.text
  return sent.left.length ? undefined : upload.nothing
}

/** An accepting server may have taken nothing all the same. */
function serverWords({ taken, message }: Sent): string {
  if (taken) return `上传成功,${message},`
  return message && iconFor(message) !== 'success' ? `${message},` : ''
}

/** Whoever was refused, by name or alone, unless one reason for all has been told. */
function tellRefused(sent: Sent): void {
  const { taken, named, left, message, unanswered } = sent
  const names = new Set(left.map(({ name }) => name))
  const customers = named.map((clientId) => `'${clientId}'`).join()
  const reasons = new Set(left.flatMap(({ reason }) => reason || []))
  const tell = (content: string) => void alert({ title: '提示', content })
  if (!named.every((name) => names.has(name)))
    tell(
      `服务器返回的户号与上传的数据不符，本次数据均未标记为已上传，请核对后再上传。户号:${customers}`,
    )
  else if (named.length && named.length === names.size)
    tell(`${serverWords(sent)}总表户号未上传,户号:${customers}`)
  else if (left.length && !unanswered && (taken || reasons.size > 1 || !message))
    tell(`以下数据未上传，户号：${tenAtMost(left.map(withReason))}`)
}

/** Sends every photo that waits, of readings and of meter changes, with the voice notes and videos. */
export async function uploadAllPhotos(): Promise<void> {
  if (networkType() === 'none') return toast('未检测到网络，请先确认！ ')
  const text = SENDING_PHOTOS
  return photos.alone({ text }, async (reached) => {
    const unsent = await listPhotos({ sent: false, toSend: true, imgtypes: media.all })
    if (!unsent.length) return toast('暂无照片上传')
    if (!(await withoutLostPhotos(unsent)).length) return
    const sent = await photoOutbox({ unknown: '100' }).send(undefined, (place, total) =>
      reached({ text, place, total }),
    )
    if (!tellPhotosLeft(sent)) toast('图片已上传完毕')
  })
}

/** Sends the readings once the reader has agreed, and knows of photos that still wait. */
export async function uploadReadings(): Promise<void> {
  const title = '提示'
  if (!(await confirm({ title, content: '是否上传已抄表数据' }))) return
  const { waiting } = await countPhotos()
  const content = '检测到有照片未上传完，是否提交数据\n照片可以稍后再上传'
  if (!waiting || (await confirm({ title, content }))) await uploadResults(everyReading)
}
