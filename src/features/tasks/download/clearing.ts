import { forgetSentPhotos, releaseFormerPhotos } from '@/common/photos'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isSet, number, text } from '@/common/stored'
import { UNSENT } from '../unsent'
import { onlyHere, type Clearing, type TaskRecord } from './taskDownload'

// Nothing here deletes what only the phone has: results and photos go once the server has taken them.

const keysOf = (key: string, records: readonly TaskRecord[]) =>
  records.map((record) => String(record[key]))

/** All tasks of the kind. */
export const everyTask: Clearing = (task) => [
  { sql: `delete from "${task.table}" where not ${onlyHere(task)}` },
]

/** The tasks that arrive anew. */
export const sameTasks: Clearing = (task, records) => [
  {
    sql: `delete from "${task.table}" where not ${onlyHere(task)}
      and "${task.key}" in (select value from json_each(?))`,
    values: [JSON.stringify(keysOf(task.key, records))],
  },
]

/** What was never begun. */
export const openTasks: Clearing = ({ table }) => [
  { sql: `delete from "${table}" where finished is not 1 and isupload is not 1` },
]

/** Photos of the customers who are to be read again. */
export const photosOfOpenTasks: Clearing = (task, records) => {
  const open = records.filter(({ finished }) => isSet(finished) && number(finished) === 0)
  return [forgetSentPhotos(keysOf(task.key, open))]
}

/** Everything of the reading period before, once the first task of another one arrives. */
export const formerPeriod =
  ({ evenWithoutTasks }: { evenWithoutTasks: boolean }): Clearing =>
  async (task, records) => {
    const [stored] = await selectSql<{ scantime: string }>(
      `select scantime from "${task.table}" where not ${UNSENT} order by rowid limit 1`,
    )
    const [before, now] = [stored, records[0]].map((one) => text(one?.scantime))
    if (before === now || (!before && !evenWithoutTasks)) return []
    return [...(await everyTask(task, records)), forgetSentPhotos(), releaseFormerPhotos()]
  }
