import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn } from '@/common/tasks'
import { files } from '@/platform/files'
import { IS_CURRENT } from './belonging'
import { unrecord } from './deletePhotos'
import { leaveLists } from './nameLists'
import { newPhotoName, savedPath } from './photoName'
import type { PhotoRecord } from './record'
import { recordFile } from './store'

/** Voice notes and videos, whatever the ending of the file. */
export type RecordingType = 'mp3' | 'mp4'

const endings: Record<string, string> = {
  'audio/mpeg': 'mp3',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
  'video/3gpp': '3gp',
}

/** Keeps a customer's voice note or video on the phone. Like a photo it waits for the server. */
export async function saveRecording(
  file: Blob,
  clientId: string,
  imgtype: RecordingType,
): Promise<PhotoRecord> {
  const [kind] = file.type.split(';')
  const name = newPhotoName(clientId, new Date(), endings[kind] ?? imgtype)
  const path = savedPath(name)
  await files.save(path, file)
  try {
    return await recordFile(name, path, { clientId, type: 'zc', imgtype })
  } catch (error) {
    await files.remove(path)
    throw error
  }
}

/** The latest one that the user has made about the customer, in this reading period. */
export async function findRecording(
  clientId: string,
  imgtype: RecordingType,
): Promise<PhotoRecord | undefined> {
  const own = isOwn('userno')
  const sql = `select * from pht_record where clientId = ? and imgtype = ? and ${own.sql}
    and ${IS_CURRENT} order by rowid desc limit 1`
  const values = [clientId, imgtype, ...own.values]
  return (await selectSql<PhotoRecord>(sql, 'smartphone', values))[0]
}

export async function deleteRecording(recording: PhotoRecord): Promise<void> {
  await together([unrecord(recording), ...leaveLists(recording)])
  // A file that stays costs room, but nobody misses it.
  await files.remove(text(recording.ipath)).catch(() => {})
}
