import { forgetSentPhotos, isPhotoOf, releasePhotos } from '@/common/photos'
import type { Condition } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isSet, number } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import { ownTasks, UNSENT } from '../unsent'
import { onlyHere, type Clearing, type TaskDownload, type TaskRecord } from './taskDownload'

// Nothing here deletes what only the phone has: results and photos go once the server has taken them.

const keysOf = (key: string, records: readonly TaskRecord[]) =>
  records.map((record) => String(record[key]))

/**
 * In SQL: what the user's download may clear. Where results are each one's own, a colleague who shares the phone finds
 * his tasks as he left them, but for those that the office gives to the user now.
 */
export function replaceable(
  { key, ownResults = false, owner }: TaskDownload,
  records: readonly TaskRecord[],
): Required<Condition> {
  const { sql, values } = ownTasks(ownResults, owner)
  return {
    sql: `(${sql} or "${key}" in (select value from json_each(?)))`,
    values: [...values, JSON.stringify(keysOf(key, records))],
  }
}

/** All tasks of the kind. */
export const everyTask: Clearing = (task, records) => {
  const { sql, values } = replaceable(task, records)
  return [{ sql: `delete from "${task.table}" where not ${onlyHere(task)} and ${sql}`, values }]
}

/** The tasks that arrive anew. A customer with meters in two books keeps the task of the other book. */
export const sameReadings: Clearing = (task, records) => [
  {
    sql: `delete from "${task.table}" where not ${onlyHere(task)}
      and clientId in (select value from json_each(?))
      and (coalesce(copyId, 'undefined') in (select value from json_each(?)) or coalesce(sheetNo, 'undefined') in (select value from json_each(?)))`,
    values: ['clientId', 'copyId', 'sheetNo'].map((key) => JSON.stringify(keysOf(key, records))),
  },
]

/** What was never begun. */
export const openTasks: Clearing = ({ table }) => [
  { sql: `delete from "${table}" where finished is not 1 and isupload is not 1` },
]

/** Photos of readings that are to be taken again. */
export const photosOfOpenTasks: Clearing = (task, records) => {
  const open = records.filter(({ finished }) => isSet(finished) && number(finished) === 0)
  const tasks = open.map((record) => taskKey('tb_task', record))
  const theirs = `clientId in (select value from json_each(?))
    and (task is null or task in (select value from json_each(?)))`
  const values = [keysOf(task.key, open), tasks].map((names) => JSON.stringify(names))
  return [forgetSentPhotos({ sql: theirs, values })]
}

const PERIOD = `coalesce(scantime, 'undefined')`

/** Everything of other reading periods, once the first task of a new one arrives. */
export const formerPeriod =
  ({ evenWithoutTasks }: { evenWithoutTasks: boolean }): Clearing =>
  async ({ table }, [first]) => {
    const now = String(first.scantime)
    const former = `${PERIOD} <> ? and not ${UNSENT}`
    // A reading that was sent late leaves an old task among the new ones.
    const [tasks] = await selectSql<{ former: number; current: number }>(
      `select count(case when ${former} then 1 end) former,
        count(case when ${PERIOD} = ? then 1 end) current from "${table}"`,
      'smartphone',
      [now, now],
    )
    if (!tasks.former && (tasks.current || !evenWithoutTasks)) return []
    const withoutTask = {
      sql: `not exists (select 1 from tb_task where ${PERIOD} = ? and ${isPhotoOf('tb_task')})`,
      values: [now],
    }
    return [
      forgetSentPhotos(withoutTask),
      releasePhotos(withoutTask),
      { sql: `delete from "${table}" where ${former}`, values: [now] },
    ]
  }
