import { text } from '@/common/stored'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import { namedBy, ownPhotos } from '@/common/tasks'
import { showTime } from '@/common/util'
import { files } from '@/platform/files'
import { storedText } from '@/platform/storage'
import { imgtypeOf, media, type Medium, type PhotoKind } from './photoKinds'
import { keepPicture } from './keepPicture'
import { ofTask } from './belonging'
import { appendToList, noteIfLate } from './nameLists'
import { photoPath, savedPath } from './photoName'
import { thisPhoto, type PhotoOwner, type PhotoRecord } from './record'

/** What the user is told when a photo can't be kept. */
export const PHOTO_NOT_SAVED = '图片保存失败'
/** Keeps a photo on the phone: the file, its record and its place in the task's list. */
export async function savePhoto(image: Blob, owner: PhotoOwner): Promise<PhotoRecord> {
  const { clientId, account = clientId } = owner
  const name = await keepPicture(image, account)
  const path = savedPath(name)
  try {
    return await recordPhoto(name, owner, path)
  } catch (error) {
    await files.remove(path)
    throw error
  }
}

/** Records a photo whose file lies in its place already. */
export async function recordPhoto(
  name: string,
  owner: PhotoOwner,
  path = photoPath(name),
): Promise<PhotoRecord> {
  const { clientId, task, kind } = owner
  const file = { clientId, task, type: kind, imgtype: imgtypeOf(kind) }
  return recordFile(name, path, file, [...noteIfLate(name, owner), ...appendToList(name, owner)])
}

interface RecordedFile {
  clientId: string
  task?: string
  type: PhotoKind
  imgtype: Medium
}

/** Puts a file on record, which then waits for the server, together with what else must change. */
export async function recordFile(
  name: string,
  path: string,
  { clientId, task, type, imgtype }: RecordedFile,
  changes: readonly Change[] = [],
): Promise<PhotoRecord> {
  const row = {
    clientId,
    iname: name,
    ipath: path,
    idate: showTime(),
    isupload: '0',
    type,
    imgtype,
    ...(task !== undefined && { task }),
    userno: storedText('userno'),
  }
  await together([
    { insert: 'pht_record', columns: Object.keys(row).join(','), rows: [row] },
    ...changes,
  ])
  const sql = `select * from pht_record where ${thisPhoto}`
  return (await selectSql<PhotoRecord>(sql, 'smartphone', [name, path]))[0]
}

export interface PhotoFilter {
  clientId?: string
  /** Only those of this task of the customer. */
  task?: string
  kind?: string
  /** A meter book of `tb_task`. */
  sheetNo?: string
  path?: string
  sent?: boolean
  /** Without those of colleagues, where readers share phones. */
  toSend?: boolean
  /** Photos of readings alone unless others are asked for too. */
  imgtypes?: readonly Medium[]
  /** One part of them, counted from 1. */
  page?: number
  size?: number
}

const ALL = -1

/** The records that fit, in the order in which the photos were taken. */
export function listPhotos(filter: PhotoFilter = {}): Promise<PhotoRecord[]> {
  const { page = 1, size = ALL } = filter
  const types = filter.imgtypes ?? ['jpg']
  const conditions = [`imgtype in (${types.map(() => '?').join(', ')})`]
  const values: unknown[] = [...types]
  const equals = (condition: string, value: string | undefined) => {
    if (value === undefined) return
    conditions.push(condition)
    values.push(value)
  }
  if (filter.clientId !== undefined) {
    const { sql, values: whose } = ofTask({ clientId: filter.clientId, task: filter.task })
    conditions.push(sql)
    values.push(...whose)
  }
  equals('type = ?', filter.kind)
  equals('ipath = ?', filter.path)
  equals('clientId in (select clientId from tb_task where sheetNo = ?)', filter.sheetNo)
  if (filter.sent !== undefined) conditions.push(filter.sent ? `isupload = '1'` : NOT_SENT)
  if (filter.toSend) {
    const whose = ownPhotos()
    conditions.push(whose.sql)
    values.push(...whose.values)
  }
  return selectSql<PhotoRecord>(
    `select * from pht_record where ${conditions.join(' and ')} order by rowid limit ? offset ?`,
    'smartphone',
    [...values, size, (page - 1) * Math.max(size, 0)],
  )
}

const NOT_SENT = `coalesce(isupload, '0') <> '1'`

const quoted = (types: readonly Medium[]) => types.map((type) => `'${type}'`).join(', ')

export interface PhotoCounts {
  sent: number
  waiting: number
  all: number
}

/** How many photos, voice notes and videos of readings the user has on the phone, over all customers. */
export async function countPhotos(): Promise<PhotoCounts> {
  const { sql, values } = ownPhotos()
  const [counts] = await selectSql<{ sent: number; waiting: number }>(
    `select count(case when isupload = '1' then 1 end) sent,
      count(case when ${NOT_SENT} then 1 end) waiting
    from pht_record where imgtype in (${quoted(media.ofReadings)}) and ${sql}`,
    'smartphone',
    values,
  )
  return { ...counts, all: counts.sent + counts.waiting }
}

/** The customer that the user knows a photo by: a meter task's photo bears the number of the task. */
export const accountOf = ({ clientId, task }: Pick<PhotoRecord, 'clientId' | 'task'>): string =>
  namedBy(text(task)).customer ?? text(clientId)

/** The same by the places of the records. */
export async function accountsOf(rowids: readonly number[]): Promise<Map<number, string>> {
  const rows = await selectSql<PhotoRecord & { rowid: number }>(
    'select rowid, clientId, task from pht_record where rowid in (select value from json_each(?))',
    'smartphone',
    [JSON.stringify(rowids)],
  )
  return new Map(rows.map((photo) => [photo.rowid, accountOf(photo)]))
}
