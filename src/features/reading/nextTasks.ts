import { forgetSentPhotos, releaseFormerPhotos } from '@/common/photos'
import { columnsOf } from '@/common/sqllite_utils/schema'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'

// A task of a new period can't stand beside the customer's unsent reading of the last one: photos and screens know
// only the customer. It waits in a table of its own and moves in by itself once that reading has been sent.

const columns = columnsOf('tb_task')
  .map((name) => `"${name}"`)
  .join()
const unsent = 'finished is 1 and isupload is not 1'

/** For a download that has stored its tasks. */
export const putNextTasksAside = (): Change[] => {
  const early = `not (${unsent}) and exists (
    select 1 from tb_task old where old.clientId = tb_task.clientId
      and old.scantime is not tb_task.scantime and old.finished is 1 and old.isupload is not 1)`
  return [
    {
      sql: `delete from tb_task_next where clientId in (select clientId from tb_task where ${early})`,
    },
    { sql: `insert into tb_task_next (${columns}) select ${columns} from tb_task where ${early}` },
    { sql: `delete from tb_task where ${early}` },
  ]
}

const free = `clientId in (select clientId from tb_task_next
  except select clientId from tb_task where ${unsent})`

/** Whatever has become free, so that a call that was missed is made good by the next one. */
export const bringNextTasks = (): Change[] => [
  forgetSentPhotos({ sql: free }),
  releaseFormerPhotos({ sql: free }),
  { sql: `delete from tb_task where ${free}` },
  { sql: `insert into tb_task (${columns}) select ${columns} from tb_task_next where ${free}` },
  { sql: `delete from tb_task_next where ${free}` },
]

/** How many tasks still wait for a reading to be sent. */
export async function countNextTasks(): Promise<number> {
  const count = async () =>
    (await selectSql<{ n: number }>('select count(*) n from tb_task_next'))[0].n
  if (!(await count())) return 0
  await together(bringNextTasks())
  return count()
}
