import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { allUnsent } from '@/features/workflow'
import { storedText } from '@/platform/storage'

export interface KeptWork {
  /** What was decided leaves the phone as soon as the engine has it: only households count as sent. */
  counts: Record<'sent' | 'waiting' | 'failed', number>
  bills: { label: string; value: string }[]
}

/** How much of the user's work on the phone waits, and how far he is with his bills. */
export async function keptWork(): Promise<KeptWork> {
  const [{ all, done, sent, households }] = await selectSql<
    Record<'all' | 'done' | 'sent' | 'households', number>
  >(
    `select count(*) as "all", total(finished is 1) done,
        total(finished is 1 and isupload is 1) sent,
        (select count(*) from tb_data_list
          where userno = ?1 and finished is 1 and isupload is 1) households
      from tb_sys_data where userno = ?1`,
    'smartphone',
    [storedText('userno')],
  )
  const unsent = await allUnsent()
  const failed = unsent.filter(({ refusal }) => refusal).length
  return {
    counts: { sent: households, waiting: unsent.length - failed, failed },
    bills: [
      { label: '已保存：', value: `${done}/${all}` },
      { label: '未保存：', value: `${all - done}/${all}` },
      { label: '已保存已上传：', value: `${sent}/${done}` },
      { label: '已保存未上传：', value: `${done - sent}/${done}` },
    ],
  }
}
