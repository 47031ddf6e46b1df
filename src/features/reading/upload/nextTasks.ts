import type { getCopyData, ReadingTask } from '@/api/copy'
import { forgetSentPhotos, isPhotoOf, releasePhotos } from '@/common/photos'
import { columnsOf, copyTaskColumns } from '@/common/sqllite_utils/schema'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn, taskKeySql, UNSENT } from '@/common/tasks'
import { isOk } from '@/http/mis'
import type { TaskRow } from '../row'

// A task of a new period can't stand beside the customer's unsent reading of the last one: photos and screens know
// only the customer. It waits in a table of its own and moves in by itself once that reading has been sent. What a
// colleague has read holds up nobody else's task.

const columns = columnsOf('tb_task')
  .map((name) => `"${name}"`)
  .join()

/** For a download that has stored the reader's tasks. */
export function putNextTasksAside(): Change[] {
  const { sql, values } = isOwn('copyUser')
  const early = `not ${UNSENT} and ${sql} and exists (select 1 from tb_task old
    where old.clientId = tb_task.clientId and old.scantime is not tb_task.scantime
      and old.finished is 1 and old.isupload is not 1 and ${isOwn('copyUser').sql})`
  const twice = [...values, ...values]
  return [
    {
      // The same task anew, or one of a period that is over by now: water would be billed for both.
      sql: `delete from tb_task_next where ${sql} and exists (select 1 from tb_task where ${early}
        and tb_task.clientId = tb_task_next.clientId and (tb_task.scantime is not tb_task_next.scantime
          or ${taskKeySql('tb_task')} = ${taskKeySql('tb_task', 'tb_task_next')}))`,
      values: [...values, ...twice],
    },
    {
      sql: `insert into tb_task_next (${columns}) select ${columns} from tb_task where ${early}`,
      values: twice,
    },
    { sql: `delete from tb_task where ${early}`, values: twice },
  ]
}

const ofSameReader = `old.clientId = next.clientId
  and coalesce(old.copyUser, '') in ('', 'undefined', 'null', next.copyUser)`

/** About a row of `tb_task_next`. */
const isFree = `not exists (select 1 from tb_task old where ${ofSameReader}
  and old.finished is 1 and old.isupload is not 1)`

/** About a row of the same customer. */
const free = `clientId in (select clientId from tb_task_next next where ${isFree})`

const ofOldTask = `exists (select 1 from tb_task where ${isPhotoOf('tb_task')} and ${free})`

const isOnly = (table: string) =>
  `(select count(*) from ${table} one where one.clientId = next.clientId) = 1`

/** The task was made before the office knew this reading: water up to it would be billed twice. */
const countFromSentReading: Change = {
  sql: `update tb_task_next as next set preTo = old.thisTO, preCopyDate = old.thisCopyDate
    from tb_task old where old.clientId = next.clientId and old.finished is 1 and old.isupload is 1
      and (old.meterNo is next.meterNo or ${isOnly('tb_task')} and ${isOnly('tb_task_next')})
      and ${ofSameReader} and ${isFree}`,
}

/** Whatever has become free, so that a call that was missed is made good by the next one. */
export const bringNextTasks = (): Change[] => [
  countFromSentReading,
  forgetSentPhotos({ sql: ofOldTask }),
  releasePhotos({ sql: ofOldTask }),
  {
    sql: `delete from tb_task as old where ${free}
      and exists (select 1 from tb_task_next next where ${ofSameReader} and ${isFree})`,
  },
  {
    sql: `insert into tb_task (${columns}) select ${columns} from tb_task_next next where ${isFree}`,
  },
  { sql: `delete from tb_task_next as next where ${isFree}` },
]

/** A colleague's late reading: the reader's task of the new period stands beside it, and counts from it from now on. */
export const countFromTaken = (taken: Partial<TaskRow>): Change => ({
  sql: `update tb_task as next set preTo = ?, preCopyDate = ?
    where clientId = ? and preTo is ? and finished is not 1 and exists (select 1 from tb_task old
      where old.clientId = next.clientId and old.meterNo is next.meterNo
        and old.scantime < next.scantime and old.thisCopyDate is ?)`,
  values: [taken.thisTO, taken.thisCopyDate, taken.clientId, taken.preTo, taken.thisCopyDate],
})

/** How many of the reader's tasks still wait for a reading to be sent. */
export async function countNextTasks(): Promise<number> {
  const { sql, values } = isOwn('copyUser')
  const count = async () => {
    const waiting = `select count(*) n from tb_task_next where ${sql}`
    return (await selectSql<{ n: number }>(waiting, 'smartphone', values))[0].n
  }
  if (!(await count())) return 0
  await together(bringNextTasks())
  return count()
}

type NextTask = Pick<TaskRow, 'clientId' | 'copyId' | 'sheetNo' | 'copyUser' | 'preTo'>

const nextTasks = () =>
  selectSql<NextTask>('select clientId, copyId, sheetNo, copyUser, preTo from tb_task_next')

const nameOf = ({ clientId, copyId }: Partial<NextTask> | ReadingTask) =>
  `${text(clientId)} ${text(copyId)}`
const bookOf = ({ copyUser, sheetNo }: NextTask) => `${text(copyUser)} ${text(sheetNo)}`

export type LoadTasks = typeof getCopyData

/** Sends readings, and loads the tasks anew that have come by it: the office now knows more about them. */
export async function renewingNextTasks<Sent>(
  send: () => Promise<Sent>,
  load: LoadTasks,
): Promise<Sent> {
  const before = await nextTasks().catch(() => [])
  const sent = await send()
  if (!before.length) return sent
  try {
    const waiting = new Set((await nextTasks()).map(nameOf))
    const brought = before.filter((task) => !waiting.has(nameOf(task)))
    for (const book of new Set(brought.map(bookOf)))
      await renew(
        brought.filter((task) => bookOf(task) === book),
        load,
      )
  } catch (error) {
    // They count from the reading that was sent, which is right as well.
    console.debug('tb_task_next', error)
  }
  return sent
}

/** Loads tasks of one book and reader. */
async function renew(tasks: NextTask[], load: LoadTasks): Promise<void> {
  const [{ sheetNo, clientId, copyUser }] = tasks
  const reply = await load({
    sheetNo: `@${text(sheetNo)}@`,
    clientId: tasks.length > 1 ? '' : text(clientId),
    copyUser: text(copyUser),
    taskType: '1',
  })
  if (!isOk(reply) || !Array.isArray(reply.data)) return
  const records = new Map(reply.data.map((record) => [nameOf(record), record]))
  await together(
    tasks.flatMap((task) => {
      const record = records.get(nameOf(task))
      return record ? renewed(task, record) : []
    }),
  )
}

function renewed({ clientId, copyId, preTo }: NextTask, record: ReadingTask): Change {
  // A server that hasn't reckoned with the reading yet still says what the task said before.
  const isBehind = text(record.preTo) === text(preTo)
  const known = copyTaskColumns.filter(
    (column) =>
      record[column] !== undefined && !(isBehind && ['preTo', 'preCopyDate'].includes(column)),
  )
  return {
    sql: `update tb_task set ${known.map((column) => `"${column}" = ?`).join()}
      where clientId = ? and copyId is ? and finished is not 1`,
    values: [...known.map((column) => String(record[column])), clientId, copyId],
  }
}
