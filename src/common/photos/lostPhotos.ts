import { together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { alert } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { unrecord } from './deletePhotos'
import { leaveLists } from './nameLists'
import type { PhotoRecord } from './record'
import { accountOf } from './store'

/**
 * The photos that can be sent. Those whose files are gone from the phone are taken off the record, and the user
 * hears whose they were: he may want to take them again.
 */
export async function withoutLostPhotos(photos: readonly PhotoRecord[]): Promise<PhotoRecord[]> {
  const { there, lost } = await forgetLostPhotos(photos)
  if (!lost.length) return there
  const customers = new Set(lost.map(accountOf))
  const content = `${lost.length}张照片的文件已不在手机上，无法上传。如有需要请重新拍照。户号：${[...customers].join('、')}`
  void alert({ title: '提示', content })
  return there
}

/**
 * Takes photos off the record that wait without a file: they could never be sent, and would count as waiting
 * for good. Those that the server has stay, though the user may have cleared their files away.
 */
async function forgetLostPhotos(photos: readonly PhotoRecord[]) {
  const missing = await Promise.all(photos.map(isFileGone))
  const gone = photos.filter(({ isupload }, index) => missing[index] && isupload !== '1')
  const outcomes = await together([...gone.map(unrecord), ...gone.flatMap(leaveLists)])
  return {
    there: photos.filter((_, index) => !missing[index]),
    // One that the user has deleted meanwhile isn't missed.
    lost: gone.filter((_, index) => outcomes[index].rowsAffected > 0),
  }
}

async function isFileGone({ ipath }: PhotoRecord): Promise<boolean> {
  const path = text(ipath)
  if (!path) return true
  try {
    return !(await files.read(path))?.size
  } catch {
    return false // It can't be read now, but it is there.
  }
}
