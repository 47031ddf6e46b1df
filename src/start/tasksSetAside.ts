import { columnsOf } from '@/common/sqllite_utils/schema'
import { selectSql, together, updateSql } from '@/common/sqllite_utils/sqlutil'
import { UNSENT } from '@/common/tasks'
import { countFromTaken, type TaskRow } from '@/features/reading'
import { alert } from '@/platform/dialogs'
import { tabShown } from './once'

// Former versions of the app set tasks of a new reading period aside in `tb_task_next`, until the customer's reading of
// the last one had been sent.

const ofSameReader = `old.clientId = next.clientId and old.scantime is not next.scantime
  and coalesce(old.copyUser, '') in ('', 'undefined', 'null', next.copyUser)`

const isFree = `not exists (select 1 from tb_task old where ${ofSameReader} and ${UNSENT})`

/** Tasks that nothing holds up join the others. Whose readings still wait loads his books anew, and is told so. */
export async function bringTasksSetAside(): Promise<void> {
  const found = await selectSql<{ name: string }>(
    `select name from pragma_table_info('tb_task_next')`,
  )
  const known = new Set(columnsOf('tb_task'))
  const columns = found.flatMap(({ name }) => (known.has(name) ? `"${name}"` : [])).join()
  const sent = await selectSql<TaskRow>(
    `select clientId, thisCopyDate from tb_task
      where isupload is 1 and clientId in (select clientId from tb_task_next)`,
  )
  await together([
    {
      sql: `insert into tb_task (${columns}) select ${columns} from tb_task_next next where ${isFree}
        and not exists (select 1 from tb_task where clientId = next.clientId and scantime is next.scantime)`,
    },
    countFromTaken(sent),
    {
      sql: `delete from tb_task as old where not ${UNSENT}
        and exists (select 1 from tb_task_next next where ${ofSameReader} and ${isFree})`,
    },
    { sql: `delete from tb_task_next as next where ${isFree}` },
  ])
  const books = await selectSql<{ name: string }>(
    `select distinct coalesce(nullif(sheetName, 'undefined'), sheetNo) name from tb_task_next`,
  )
  if (books.length) {
    await tabShown()
    const names = books.map(({ name }) => name).join('、')
    await alert({ title: '提示', content: `${names}有新一期的抄表任务，上传抄表后请重新下载` })
  }
  await updateSql('drop table tb_task_next')
}
