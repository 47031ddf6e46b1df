import { submitInspection, uploadInspectionPhotos } from '@/api/supplyInspection'
import { selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { toast } from '@/platform/dialogs'
import { files } from '@/platform/files'

interface Packet {
  id: string
  datapacket: string
}

/** A field of the inspection form; only photo lists are looked into. */
interface Field {
  value?: unknown
}

interface Photo {
  localUrl: string
  ossId?: string
  time?: string
  gps?: string
}

let lastRun: Promise<unknown> = Promise.resolve()

/**
 * Sends all results that wait, one run at a time. Tells the first outcome: taken, or not; undefined
 * when nothing waited.
 */
export function uploadSupplyData(): Promise<boolean | undefined> {
  const run = lastRun.then(sendAll)
  lastRun = run.catch(() => undefined)
  return run
}

async function sendAll(): Promise<boolean | undefined> {
  const waiting = await selectSql<Packet>(
    'select id, datapacket from tb_task_supply where finished = 0',
  )
  const outcomes: boolean[] = []
  for (const packet of waiting) outcomes.push(await sendOne(packet))
  return outcomes[0]
}

async function sendOne({ id, datapacket }: Packet): Promise<boolean> {
  try {
    const fields = await withSentPhotos(JSON.parse(datapacket) as Field[])
    if (!fields) return false
    await submitInspection(text(id), fields)
  } catch {
    return false // it stays, and the next run tries again
  }
  toast('上传成功！')
  // Results that were replaced meanwhile are still to be sent.
  const sent = "update tb_task_supply set finished = '1' where id = ? and datapacket = ?"
  await updateSql(sent, undefined, [id, datapacket])
  return true
}

/** The fields with the platform's records in place of the phone's photos; undefined when one failed. */
async function withSentPhotos(fields: Field[]): Promise<Field[] | undefined> {
  const ready: Field[] = []
  let failed = false
  for (const field of fields) {
    const value = isPhotoList(field.value) ? await sendPhotos(field.value) : field.value
    if (isPhotoList(field.value) && !value) failed = true
    ready.push('value' in field ? { ...field, value } : field)
  }
  return failed ? undefined : ready
}

function isPhotoList(value: unknown): value is Photo[] {
  return Array.isArray(value) && Boolean((value[0] as Photo | undefined)?.localUrl)
}

const isOnPhone = ({ localUrl }: Photo) => text(localUrl).includes('_doc')

async function sendPhotos(photos: Photo[]): Promise<unknown[] | undefined> {
  const earlier = photos
    .filter((photo) => !isOnPhone(photo))
    .map(({ localUrl, ossId }) => ({ url: localUrl, ossId }))
  const local = photos.filter(isOnPhone)
  if (!local.length) return earlier

  const last = photos.at(-1)!
  const [longitude = '', latitude = ''] = text(last.gps).split(',')
  const place = { latitude, longitude, shotTime: text(last.time) }
  const parts = await Promise.all(local.map(filePart)).catch(() => undefined)
  const reply = parts && (await uploadInspectionPhotos({ files: parts, ...place }))
  if (reply?.statusCode !== 200) {
    toast('图片上传失败')
    return undefined
  }
  const records = reply.data || []
  return Array.isArray(records) ? [...earlier, ...(records as unknown[])] : undefined
}

async function filePart({ localUrl }: Photo) {
  const file = await files.read(localUrl)
  if (!file) throw new Error(`No file ${localUrl}`)
  const filename = localUrl.split('/').at(-1)!
  return { name: filename.split('.')[0], file, filename }
}
