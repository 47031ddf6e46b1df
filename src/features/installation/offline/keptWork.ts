import { selectSql } from '@/common/sqllite_utils/sqlutil'
import type { Figure } from '@/components/FigureGrid.vue'
import { storedText } from '@/platform/storage'

type Counts = Record<'all' | 'done' | 'sent' | 'households' | 'photos', number>

/** How much of the user's work on the phone is done, and what of it waits. */
export async function keptWork(): Promise<Figure[]> {
  const [{ all, done, sent, households, photos }] = await selectSql<Counts>(
    `select count(*) as "all", total(finished is 1) done,
        total(finished is 1 and isupload is 1) sent,
        (select count(*) from tb_data_list
          where userno = ?1 and finished is 1 and isupload is not 1) households,
        (select count(*) from pht_record_billno where userno = ?1 and isupload is not '1') photos
      from tb_sys_data where userno = ?1`,
    'smartphone',
    [storedText('userno')],
  )
  return [
    { label: '已保存', value: `${done}/${all}` },
    { label: '未保存', value: `${all - done}/${all}` },
    { label: '已保存已上传', value: `${sent}/${done}` },
    { label: '已保存未上传', value: `${done - sent}/${done}` },
    { label: '施工未上传', value: households },
    { label: '照片未上传', value: photos },
  ]
}
