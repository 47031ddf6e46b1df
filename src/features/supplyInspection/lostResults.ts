import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn } from '@/common/tasks'
import { confirm } from '@/platform/dialogs'
import { lacksPhoto, localPhotosIn } from './packet'

interface Result {
  id: string
  datapacket: string
}

/** The user's results that can never go out: the file of a photo is gone from the phone. */
export async function lostResults(): Promise<Result[]> {
  const { sql, values } = isOwn('userNo')
  const waiting = await selectSql<Result>(
    `select id, datapacket from tb_task_supply
      where finished = 0 and isupload is not 1 and ${sql}`,
    undefined,
    values,
  )
  const lost = await Promise.all(waiting.map(({ datapacket }) => lacksPhoto(datapacket)))
  return waiting.filter((_, at) => lost[at])
}

/** Only the user can say that a result is given up; until then it waits. */
export async function askToGiveUpLost(results: readonly Result[]): Promise<void> {
  for (const { id, datapacket } of results) {
    const taken = text(localPhotosIn(datapacket).at(-1)?.time)
    const content = `巡检任务${id}${taken && `（${taken}）`}的照片已不在手机上，结果无法上传。放弃后请重新巡检。`
    const question = { title: '是否放弃巡检结果', content, confirmText: '放弃', cancelText: '保留' }
    if (!(await confirm(question))) continue
    // Newer results of the same task have photos of their own.
    const sql = 'delete from tb_task_supply where id = ? and datapacket = ? and finished = 0'
    await together([{ sql, values: [id, datapacket] }])
  }
}
