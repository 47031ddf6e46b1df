import { shallowRef, watch } from 'vue'
import {
  accountOf,
  deletePhotos,
  isNeededPhoto,
  media,
  PHOTO_NEEDED,
  type PhotoRecord,
} from '@/common/photos'
import { all, is } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn, namedBy, taskKeySql } from '@/common/tasks'
import type { ListRow } from '@/engines/lists'
import { isBusy, ON_ITS_WAY, refusalOf } from '@/engines/outbox'
import type { ReadingTable } from '@/features/reading'
import { confirm, toast } from '@/platform/dialogs'
import { onPageShow } from '@/platform/navigation'
import { openReading } from '../lists/readingPage'
import { runningPhotos } from '../upload/runningUpload'

interface Photo extends PhotoRecord {
  rowid: number
  clientName: string | null
  address: string | null
  /** It is the only photo of a saved reading: another one has to be taken before it can go. */
  needed: boolean
}

/** The user's photos of readings that the server refused. They stay until he gives them up or it takes them after all. */
export function useRefusedPhotos(changed: () => void) {
  const photos = shallowRef<Photo[]>([])

  async function load() {
    const refused = `isupload is not '1' and refusal is not null
      and imgtype in (${media.ofReadings.map((type) => `'${type}'`)})`
    const { sql, values } = all(refused, isOwn('userno'))
    const found = await selectSql<Photo>(
      `select rowid, *, (select clientName from tb_task where clientId = pht_record.clientId) clientName,
          (select address from tb_task where clientId = pht_record.clientId) address
        from pht_record where ${sql} order by rowid`,
      'smartphone',
      values,
    )
    photos.value = await Promise.all(
      found
        .filter(refusalOf)
        .map(async (photo) => ({ ...photo, needed: await isNeededPhoto(photo) })),
    )
  }
  onPageShow(load)
  watch(runningPhotos, load)

  /** Opens the reading, where another photo can be taken. */
  async function takeAnother({ clientId, task }: Photo) {
    const table = (namedBy(text(task)).table ?? 'tb_task') as ReadingTable
    const isTask = task ? { sql: `${taskKeySql(table)} = ?`, values: [task] } : 'true'
    const { sql, values } = all(is('clientId', clientId), isTask)
    const [row] = await selectSql<ListRow>(
      `select * from ${table} where ${sql}`,
      'smartphone',
      values,
    )
    if (row) await openReading(table, row)
  }

  async function giveUp(photo: Photo) {
    const isOnItsWay = () => isBusy('pht_record', photo.rowid)
    if (isOnItsWay()) return toast(ON_ITS_WAY)
    if (await isNeededPhoto(photo)) return toast(PHOTO_NEEDED)
    const content = `服务器不接收户号${accountOf(photo)}的这张照片。放弃后将从手机上删除，是否放弃？`
    if (!(await confirm({ title: '提示', content, confirmText: '放弃' }))) return
    if (isOnItsWay()) return toast(ON_ITS_WAY)
    await deletePhotos([photo])
    changed()
    await load()
  }

  return {
    photos,
    takeAnother,
    giveUp,
    nameOf: (photo: Photo) => text(photo.clientName) || accountOf(photo),
  }
}
