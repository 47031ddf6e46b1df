import { text } from '@/common/stored'
import type { Condition } from '@/common/sqllite_utils/condition'
import { together, type Change } from '@/common/sqllite_utils/sqlutil'
import { files } from '@/platform/files'
import { isNeeded, isPhotoOf } from './belonging'
import { leaveLists, returnToLists } from './nameLists'
import { kindsOf, type PhotographedTable } from './photoKinds'
import { thisPhoto, unrecorded, type PhotoRecord } from './record'

export const PHOTO_NOT_DELETED = '图片删除失败'
/** The last photo of a reading that needs one. */
export const PHOTO_NEEDED = '请先补拍，再删除这张照片'

/** What was taken away, as long as its file stays. */
export interface Removal {
  undo(): Promise<unknown>
  /** Nobody wants it back. */
  end(): Promise<unknown>
}

/** Takes a photo off the record and off the list of its task, and can put it back. */
export async function takePhotoAway(photo: PhotoRecord): Promise<Removal> {
  const { iname, ipath } = photo
  const here = { sql: thisPhoto, values: [iname, ipath] }
  const lists = await returnToLists(photo)
  const back = await unrecorded('pht_record', here, leaveLists(photo))
  return {
    undo: () => together([...back, ...lists]),
    end: () => files.remove(text(photo.ipath)),
  }
}

/** Deletes photos, sent or not. Their names leave the lists of their tasks. */
export async function deletePhotos(photos: readonly PhotoRecord[]): Promise<void> {
  await together([...photos.map(unrecord), ...photos.flatMap(leaveLists)])
  // The files go last: a record without its file could never be sent.
  await Promise.allSettled(photos.map((photo) => files.remove(text(photo.ipath))))
}

export const unrecord = ({ iname, ipath }: PhotoRecord): Change => ({
  sql: `delete from pht_record where ${thisPhoto}`,
  values: [iname, ipath],
})

/**
 * For tasks that are to be done anew: forgets those of their photos that the server has. Photos of results that wait
 * stay on record, since the result may be saved again with their names.
 */
export const forgetSentPhotos = (photos: Condition): Change => ({
  sql: `delete from pht_record where isupload = '1' and not ${isNeeded} and (${photos.sql})`,
  values: photos.values,
})

/** The same for all whose task has left the phone. */
export const forgetPhotosWithoutTask = (table: PhotographedTable): Change =>
  forgetSentPhotos({
    sql: `type in (${kindsOf(table).map((kind) => `'${kind}'`)})
      and not exists (select 1 from ${table} where ${isPhotoOf(table)})`,
  })
