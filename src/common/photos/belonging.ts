import type { Condition } from '../sqllite_utils/condition'
import type { Change } from '../sqllite_utils/sqlutil'
import { text } from '../stored'
import { readingTables, taskKey, taskKeySql, type TaskLike } from '../tasks'
import { kinds, listsOf, workIn, type PhotographedTable } from './photoKinds'

// A photo is known by the customer or, for meter tasks, by the task's id, and belongs to the one task that `task`
// names. Photos without it are from before there were such names, or belong to the customer whatever his tasks.

/** A task as its photos name it. */
export interface Photographed {
  clientId: string
  task?: string
}

/** What the photos of a task are recorded with. */
export function photographed<T extends PhotographedTable>(
  table: T,
  row: TaskLike<T>,
): Required<Photographed> {
  const values = row as Record<string, unknown>
  return { clientId: text(values[workIn(table).key]), task: taskKey(table, row) }
}

/** Photos of the task; without one those of the customer. */
export const ofTask = ({ clientId, task }: Photographed): Required<Condition> =>
  task === undefined
    ? { sql: 'clientId = ?', values: [clientId] }
    : { sql: 'clientId = ? and (task is null or task = ?)', values: [clientId, task] }

/** The same in SQL, about a row of `pht_record` or of its alias and one of the table. */
export const isPhotoOf = (table: PhotographedTable, photo = 'pht_record') =>
  `(${photo}.clientId = "${table}"."${workIn(table).key}"
    and (${photo}.task is null or ${photo}.task = ${taskKeySql(table)}))`

const waitsIn = (tables: readonly PhotographedTable[]) =>
  tables
    .map(
      (table) =>
        `exists (select 1 from ${table} where ${workIn(table).waits} and ${isPhotoOf(table)})`,
    )
    .join(' or ')

const kindsOf = (tables: readonly PhotographedTable[]) =>
  Object.entries(kinds).flatMap(([kind, { of }]) => (of === tables ? `'${kind}'` : []))

/** In SQL, about a row of `pht_record`: its result is on the phone alone. Never NULL. */
export const isNeeded = `(case
  ${[...new Set(Object.values(kinds).map(({ of }) => of))]
    .map((tables) => `when type in (${kindsOf(tables).join()}) then ${waitsIn(tables)}`)
    .join('\n  ')}
  else ${waitsIn(readingTables)} end)`

/** The task is known by another text from now on. */
export const photosFollow = <T extends PhotographedTable>(
  table: T,
  before: TaskLike<T>,
  now: TaskLike<T>,
): Change => ({
  sql: 'update pht_record set task = ? where task = ?',
  values: [taskKey(table, now), taskKey(table, before)],
})

/** Stands for the task of a photo whose reading period is over. */
const OVER = 'former'

/** In SQL: the record isn't from a reading period that is over. */
export const IS_CURRENT = `task is not '${OVER}'`

/** Photos of the customer in this reading period, whatever his tasks. */
export const ofCustomer = (clientId: string): Required<Condition> => ({
  sql: `clientId = ? and ${IS_CURRENT}`,
  values: [clientId],
})

/** Unsent photos of readings that no task names any more: they still go to the server, but no customer shows them. */
export const releasePhotos = (photos: Condition): Change => ({
  sql: `update pht_record set task = '${OVER}'
    where task is null and type = 'zc' and isupload is not '1' and not ${isNeeded} and (${photos.sql})`,
  values: photos.values,
})

/** Photos from before they named their tasks belong to the task that names them, if there is one. */
export const findTasksOfPhotos = (): Change[] => [
  {
    sql: `update pht_record set clientId = replace(clientId, 'former ', ''), task = '${OVER}'
      where clientId like 'former %'`,
  },
  ...Object.keys(kinds).flatMap((kind) =>
    listsOf(kind).map(({ table, column }) => ({
      sql: `update pht_record set task = (select ${taskKeySql(table)} from ${table}
          where "${workIn(table).key}" = pht_record.clientId
            and instr(',' || "${column}" || ',', ',' || iname || ',') limit 1)
        where task is null and type = '${kind}'`,
    })),
  ),
]
