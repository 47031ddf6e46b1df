/*
 * Sends kept inspection results in two steps over one table: first the photos of a row, whose
 * records from the platform take their place in the stored form, then the form itself. The column
 * isupload decides which step an unfinished row belongs to, so a row whose photos fail stays with
 * the first step and its form isn't sent. Runs are queued behind each other, since two at once
 * could pick up the same row.
 */
import { submitInspection, uploadInspectionPhotos } from '@/api/supplyInspection'
import { text } from '@/common/stored'
import { outbox, type Outgoing } from '@/engines/outbox'
import { toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import {
  fieldsOf,
  isOnPhone,
  isPhotoList,
  lacksPhoto,
  type PacketField,
  type PacketPhoto,
} from './packet'

type Packet = Outgoing<'tb_task_supply', 'id' | 'datapacket', never>
/**
 * Both post functions read just one row of what they are handed, so singly has to stay 1.
 */
const packet = {
  table: 'tb_task_supply',
  owner: 'userNo',
  columns: ['id', 'datapacket'],
  name: 'id',
  givenUp: 'gone',
  singly: 1,
} as const

/** Photos lie in the stored form. Once sent, each gives way there to the platform's record, and so never goes twice. */
const photos = outbox({
  ...packet,
  title: '巡检照片',
  // keepResults inserts rows without isupload. "is not 1" also holds for NULL, where "<> 1" would
  // pass the row over.
  waits: () => ({ sql: 'finished = 0 and isupload is not 1' }),
  async post([{ datapacket }]) {
    // Looked up before anything is sent, so that a lost file gets its own message instead of that
    // of a failed upload.
    if (await lacksPhoto(datapacket))
      return { refused: 'all', message: '巡检照片已不在手机上，无法上传' }
    const fields = await withSentPhotos(fieldsOf(datapacket))
    if (!fields) return { refused: 'all', message: '图片上传失败' }
    return { refused: [], message: '', keeps: { datapacket: JSON.stringify(fields) } }
  },
} satisfies Packet)

const results = outbox({
  ...packet,
  title: '巡检结果',
  waits: () => ({ sql: 'finished = 0 and isupload is 1' }),
  async post([{ id, datapacket }]) {
    // The answer isn't looked at: only a rejection keeps the row from counting as taken.
    await submitInspection(text(id), fieldsOf(datapacket))
    return { refused: [], message: '' }
  },
  taken: () => ({ finished: 1 }),
} satisfies Packet)

let lastRun: Promise<unknown> = Promise.resolve()

/**
 * Sends all results that wait, one run at a time. Tells whether the platform took them; undefined when nothing
 * waited.
 */
export function uploadSupplyData(): Promise<boolean | undefined> {
  const run = lastRun.then(sendAll)
  lastRun = run
  return run
}

async function sendAll(): Promise<boolean | undefined> {
  // Must come first, so that rows whose photos get through can have their form sent in the same
  // run.
  const illustrated = await photos.send()
  const sent = await results.send()
  if (sent.taken) toast('上传成功！')
  else if (illustrated.left.length) toast(illustrated.message)
  const left = illustrated.left.length + sent.left.length
  // One row taken and one left gives false; taken with none left gives true; neither gives
  // undefined.
  return sent.taken || left ? !left : undefined
}

/** The fields with the platform's records in place of the phone's photos; undefined when one failed. */
async function withSentPhotos(fields: PacketField[]): Promise<PacketField[] | undefined> {
  const ready: PacketField[] = []
  let failed = false
  for (const field of fields) {
    const value = isPhotoList(field.value) ? await sendPhotos(field.value) : field.value
    // sendPhotos gives a list, even an empty one, or undefined, so a missing value here means
    // failure.
    if (isPhotoList(field.value) && !value) failed = true
    ready.push('value' in field ? { ...field, value } : field)
  }
  return failed ? undefined : ready
}

async function sendPhotos(photos: PacketPhoto[]): Promise<unknown[] | undefined> {
  const earlier = photos
    .filter((photo) => !isOnPhone(photo))
    .map(({ localUrl, ossId }) => ({ url: localUrl, ossId }))
  const local = photos.filter(isOnPhone)
  if (!local.length) return earlier

  // One request carries all local photos but a single place and time, those of the last photo in
  // the list, even if that one was uploaded earlier. gps is split as longitude, then latitude.
  const last = photos.at(-1)!
  const [longitude = '', latitude = ''] = text(last.gps).split(',')
  const place = { latitude, longitude, shotTime: text(last.time) }
  // If one file can't be read, parts is undefined, no request goes out, and the status check below
  // ends in failure.
  const parts = await Promise.all(local.map(filePart)).catch(() => undefined)
  const reply = parts && (await uploadInspectionPhotos({ files: parts, ...place }))
  if (reply?.statusCode !== 200) return undefined
  const records = reply.data || []
  return Array.isArray(records) ? [...earlier, ...(records as unknown[])] : undefined
}

async function filePart({ localUrl }: PacketPhoto) {
  const file = await files.read(localUrl)
  if (!file) throw new Error(`No file ${localUrl}`)
  // "_doc/supply/a.jpg" gives the file name "a.jpg" and the part name "a".
  const filename = localUrl.split('/').at(-1)!
  return { name: filename.split('.')[0], file, filename }
}
