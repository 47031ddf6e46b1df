import { columnsOf } from '@/common/sqllite_utils/schema'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { taskKeySql, UNSENT } from '@/common/tasks'
import { countFromTaken, type TaskRow } from '@/features/reading'
import { noteReadingPeriod } from '@/features/tasks'
import { noteBooksToLoad, type BookToLoad } from './booksToLoadAgain'

// Former versions of the app set tasks of a new reading period aside in `tb_task_next`, until the customer's reading of
// the last one had been sent.

const ofSameReader = `old.clientId = next.clientId and old.scantime < next.scantime
  and coalesce(old.copyUser, '') in ('', 'undefined', 'null', next.copyUser)`

const isFree = `not exists (select 1 from tb_task old where ${ofSameReader} and ${UNSENT})`

const isMissing = `not exists (select 1 from tb_task where clientId = next.clientId
  and (scantime > next.scantime or ${taskKeySql('tb_task')} = ${taskKeySql('tb_task', 'next')}))`

/** Tasks that nothing holds up join the others. Whose readings still wait loads his books anew. */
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
  const books = await selectSql<BookToLoad>(
    `select distinct coalesce(nullif(sheetName, 'undefined'), sheetNo) name, copyUser
      from tb_task_next next where not ${isFree}`,
  )
  const [{ period }] = await selectSql<{ period: string | null }>(
    'select max(scantime) period from tb_task_next',
  )
  // Beforehand: the app may be closed at any time.
  if (books.length) noteBooksToLoad(books)
  if (period) noteReadingPeriod(period) // readings of the last one are marked so
  await together([
    {
      sql: `insert into tb_task (${columns}) select ${columns} from tb_task_next next
        where ${isFree} and ${isMissing}`,
    },
    countFromTaken(sent),
    {
      sql: `delete from tb_task as old where not ${UNSENT}
        and exists (select 1 from tb_task_next next where ${ofSameReader} and ${isFree})`,
    },
    { sql: 'drop table tb_task_next' },
  ])
}
