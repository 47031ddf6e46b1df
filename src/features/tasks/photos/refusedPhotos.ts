import { shallowRef, watch } from 'vue'
import { accountOf, deletePhotos, media, type PhotoRecord } from '@/common/photos'
import { all } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn } from '@/common/tasks'
import { refusalOf } from '@/engines/outbox'
import { confirm } from '@/platform/dialogs'
import { onPageShow } from '@/platform/navigation'
import { runningPhotos } from '../upload/runningUpload'

type Photo = PhotoRecord & { clientName: string | null; address: string | null }

/** The user's photos of readings that the server refused. They stay until he gives them up or it takes them after all. */
export function useRefusedPhotos(changed: () => void) {
  const photos = shallowRef<Photo[]>([])

  async function load() {
    const refused = `isupload is not '1' and refusal is not null
      and imgtype in (${media.ofReadings.map((type) => `'${type}'`)})`
    const { sql, values } = all(refused, isOwn('userno'))
    const found = await selectSql<Photo>(
      `select *, (select clientName from tb_task where clientId = pht_record.clientId) clientName,
          (select address from tb_task where clientId = pht_record.clientId) address
        from pht_record where ${sql} order by rowid`,
      'smartphone',
      values,
    )
    photos.value = found.filter(refusalOf)
  }
  onPageShow(load)
  watch(runningPhotos, load)

  async function giveUp(photo: Photo) {
    const content = `服务器不接收户号${accountOf(photo)}的这张照片。放弃后将从手机上删除，是否放弃？`
    if (!(await confirm({ title: '提示', content, confirmText: '放弃' }))) return
    await deletePhotos([photo])
    changed()
    await load()
  }

  return { photos, giveUp, nameOf: (photo: Photo) => text(photo.clientName) || accountOf(photo) }
}
