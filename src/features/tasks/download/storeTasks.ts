import { all, type Condition } from '@/common/sqllite_utils/condition'
import type { TableName } from '@/common/sqllite_utils/schema'
import { together, type Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { endDrafts, isOwn, ownTasks, taskKeySql, taskTables, UNSENT } from '@/common/tasks'
import { storage, storedText } from '@/platform/storage'
import { lastArrival } from './arrivals'
import type { AnyDownload, TaskRecord } from './taskDownload'

const FIRST_DOWNLOAD = 'whetherIder'
const DONE = 3

/** Puts the tasks that have arrived in the place of the old ones, unless `check` forbids it. */
export async function storeTasks(
  task: AnyDownload,
  records: readonly TaskRecord[],
  check?: Change,
): Promise<void> {
  const { table, columns, before = [], clear, afterwards, resets = [] } = task
  const { owner } = taskTables[table]
  const userNo = storedText('userno')
  const first = resets.length > 0 && storage.get(FIRST_DOWNLOAD) !== DONE
  const steps = await Promise.all(before.map((step) => step(records)))
  // Noted beforehand: on a full phone the note fails, and the next book would empty the tables once more.
  if (first) storage.set(FIRST_DOWNLOAD, DONE)
  // Earlier versions noted no first download of reviews or re-reads: these aren't remnants.
  const remnants = first ? resets.filter((each) => !lastArrival(each)) : []
  try {
    await together([
      ...(check ? [check] : []),
      ...remnants.map(emptied),
      ...steps.flat(),
      ...clear.map((clearing) => without(task, clearing(records))),
      {
        insert: table,
        columns: [...new Set([...columns, owner])].join(),
        rows: records.map((record) => ({ ...record, [owner]: text(record[owner]) || userNo })),
      },
      withoutDoubles(task),
      ...(afterwards?.() ?? []),
    ])
  } catch (error) {
    if (first) storage.remove(FIRST_DOWNLOAD)
    throw error
  }
  await endDrafts(table).catch(() => {}) // They end by themselves in time.
}

/** In SQL: the row holds work that only the phone has. No download deletes it. */
function onlyHere({ unsent, begun }: AnyDownload): string {
  const kept = [...(unsent ? [UNSENT] : []), ...(begun ? [`isupload is not 1 and ${begun}`] : [])]
  return `(${kept.join(' or ') || 'false'})`
}

/** A table that holds unsent results stays whole. */
const emptied = (table: TableName): Change => ({
  sql: `delete from "${table}" where not exists (select 1 from "${table}" where ${UNSENT})`,
})

function without(task: AnyDownload, which: Condition): Change {
  const { sql, values } = all(which, `not ${onlyHere(task)}`, ownTasks(task.table))
  return { sql: `delete from "${task.table}" where ${sql}`, values }
}

/** One task, one row: that with the user's work on it, else the one that has just arrived. A colleague's work hides no task. */
function withoutDoubles(task: AnyDownload): Change {
  const { table } = task
  const own = isOwn(taskTables[table].owner)
  return {
    sql: `delete from "${table}" where rowid in (select rowid from (
      select rowid, kept, max(kept and own) over (partition by task) begun,
        row_number() over (partition by task, kept order by rowid desc) place
      from (select rowid, ${onlyHere(task)} kept, ${own.sql} own, ${taskKeySql(table)} task from "${table}"))
      where not kept and (begun or place > 1))`,
    values: own.values,
  }
}
