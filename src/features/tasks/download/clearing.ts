import { forgetSentPhotos, isPhotoOf, releasePhotos } from '@/common/photos'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isSet, number } from '@/common/stored'
import { taskKey, taskKeySql, UNSENT } from '@/common/tasks'
import type { Clearing, ChangesBefore, TaskRecord } from './taskDownload'

const listOf = (column: string, records: readonly TaskRecord[]) =>
  JSON.stringify(records.map((record) => String(record[column])))

/** All tasks of the kind. */
export const everyTask: Clearing = () => ({ sql: 'true' })

/** What was never begun. */
export const openTasks: Clearing = () => ({ sql: 'finished is not 1 and isupload is not 1' })

/** The tasks that arrive anew. A customer with meters in two books keeps the task of the other book. */
export const sameReadings: Clearing = (records) => ({
  sql: `clientId in (select value from json_each(?))
    and (coalesce(copyId, 'undefined') in (select value from json_each(?))
      or coalesce(sheetNo, 'undefined') in (select value from json_each(?)))`,
  values: ['clientId', 'copyId', 'sheetNo'].map((column) => listOf(column, records)),
})

/** Photos of readings that are to be taken again. */
export const photosOfOpenTasks: ChangesBefore = (records) => {
  const open = records.filter(({ finished }) => isSet(finished) && number(finished) === 0)
  const theirs = `clientId in (select value from json_each(?))
    and (task is null or task in (select value from json_each(?)))`
  const tasks = open.map((record) => taskKey('tb_task', record))
  return [
    forgetSentPhotos({ sql: theirs, values: [listOf('clientId', open), JSON.stringify(tasks)] }),
  ]
}

/** In SQL, about a photo: it names a review or a re-read on the phone. Those have no period. */
const isOfReview = `coalesce(task, '') in (select ${taskKeySql('tb_task_fh')} from tb_task_fh
  union all select ${taskKeySql('tb_task_fc')} from tb_task_fc)`

const PERIOD = `coalesce(scantime, 'undefined')`

/** Everything of other reading periods, whoever had it, once the first task of a new one arrives. */
export const formerPeriod =
  ({ evenWithoutTasks }: { evenWithoutTasks: boolean }): ChangesBefore =>
  async ([first]) => {
    const now = String(first.scantime)
    const former = `${PERIOD} <> ? and not ${UNSENT}`
    // A reading that was sent late leaves an old task among the new ones.
    const [tasks] = await selectSql<{ former: number; current: number }>(
      `select count(case when ${former} then 1 end) former,
        count(case when ${PERIOD} = ? then 1 end) current from tb_task`,
      'smartphone',
      [now, now],
    )
    if (!tasks.former && (tasks.current || !evenWithoutTasks)) return []
    const withoutTask = {
      sql: `not ${isOfReview} and
        not exists (select 1 from tb_task where ${PERIOD} = ? and ${isPhotoOf('tb_task')})`,
      values: [now],
    }
    return [
      forgetSentPhotos(withoutTask),
      releasePhotos(withoutTask),
      { sql: `delete from tb_task where ${former}`, values: [now] },
    ]
  }
