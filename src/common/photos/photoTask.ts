import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { namedBy, taskKeySql, taskTables, type TaskLike } from '@/common/tasks'
import { storedText } from '@/platform/storage'
import { photographed } from './belonging'
import { deletePhotos } from './deletePhotos'
import { isPhotographed, kindsOf, media, workIn, type PhotographedTable } from './photoKinds'
import type { PhotoRecord } from './record'
import { listPhotos } from './store'

/** The table that a page's query names, but only one whose tasks have photos: a query can hold anything. */
export const photoTable = (asked = ''): PhotographedTable =>
  isPhotographed(asked) ? asked : 'tb_task'

/** The task that a page shows the photos of. */
export interface PhotoTask {
  /** By its `taskKey`. */
  task: string
  finished: number | null
  isupload: number | null
  owner: string | null
}

/** The task as it is now, or the customer's first one where the page names none; undefined when the phone has none. */
export async function findPhotoTask(
  clientId: string,
  table: PhotographedTable,
  task = '',
): Promise<PhotoTask | undefined> {
  const sql = `select ${taskKeySql(table)} task, finished, isupload, "${taskTables[table].owner}" owner
    from "${table}" where "${workIn(table).key}" = ? order by task = ? desc, rowid limit 1`
  return (await selectSql<PhotoTask>(sql, 'smartphone', [clientId, task]))[0]
}

const isUsers = (userNo: unknown) => ['', storedText('userno')].includes(text(userNo))

/** Nobody deletes what a colleague has photographed. */
export const isOwnPhoto = ({ userno }: { userno: unknown }): boolean => isUsers(userno)

/** They showed what the user did, and go with a result that he gives up. */
export async function deleteOwnPhotos<T extends PhotographedTable>(
  table: T,
  task: TaskLike<T>,
): Promise<void> {
  const kinds = kindsOf(table)
  const photos = await listPhotos({ ...photographed(table, task), imgtypes: media.all })
  // Among them are photos without a task, which may belong to the customer's reading.
  const isResult = (photo: PhotoRecord) => isOwnPhoto(photo) && kinds.includes(text(photo.type))
  await deletePhotos(photos.filter(isResult))
}

/** The server has the task, or a colleague has done it: none of its photos can be deleted. */
export const keepsPhotos = ({
  finished,
  isupload,
  owner,
}: Partial<Record<'finished' | 'isupload' | 'owner', unknown>>): boolean =>
  flag(isupload) || (flag(finished) && !isUsers(owner))

/** Whether it is the only photo of a saved reading: the screen may have demanded one before it saved. */
export async function isNeededPhoto(
  { clientId, task, type, imgtype }: PhotoRecord,
  worked?: string,
): Promise<boolean> {
  if (type !== 'zc' || imgtype !== 'jpg') return false
  const table = photoTable(task ? namedBy(task).table : worked)
  const found = await findPhotoTask(text(clientId), table, text(task))
  // That of a former period has left the phone.
  if (!found || !flag(found.finished) || (task && task !== found.task)) return false
  const ofReading = { clientId: text(clientId), task: found.task, kind: 'zc' }
  return (await listPhotos(ofReading)).length < 2
}
