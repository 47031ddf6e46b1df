import type { Condition } from '@/common/sqllite_utils/condition'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { ownReadingsOnly } from '@/config/thisArea'
import { storedText } from '@/platform/storage'
import { isTaskTable, taskTables, type TaskTable } from './taskTables'

/** Whose rows of a table a user works with: his own, or everybody's. */
export type Reach = 'own' | 'all'

const everything: Required<Condition> = { sql: 'true', values: [] }

/** In SQL: the row belongs to the user, or has no owner: then whoever holds the phone may work on it. */
export const isOwn = (owner: string, user = storedText('userno')): Required<Condition> => ({
  sql: `coalesce("${owner}", '') in ('', 'undefined', 'null', ?)`,
  values: [user],
})

export const reachOf = (table: TaskTable): Reach =>
  taskTables[table].common && !ownReadingsOnly() ? 'all' : 'own'

/** In SQL: the tasks that the user works with. */
export const ownTasks = (table: TaskTable, reach = reachOf(table)): Required<Condition> =>
  reach === 'own' ? isOwn(taskTables[table].owner) : everything

/** In SQL: the photos that go out with the user's uploads. */
export const ownPhotos = (): Required<Condition> =>
  reachOf('tb_task') === 'own' ? isOwn('userno') : everything

/** The same for any table: rows that are no tasks are everybody's. */
export const ownRows = (table: TableName, reach?: Reach) =>
  isTaskTable(table) ? ownTasks(table, reach) : everything

/** In SQL: the user's own results and photos; everybody's where readers work on each other's tasks. */
export const ownWork = (
  table: TaskTable,
  user?: string,
  owner: string = taskTables[table].owner,
): Required<Condition> => (taskTables[table].common ? everything : isOwn(owner, user))

/** A table of tasks as an outbox wants to know it. */
export const resultsIn = <T extends TaskTable>(table: T) => ({
  table,
  owner: taskTables[table].owner as keyof TableRow<T> & string,
  reach: () => reachOf(table),
})

/** A result that was just made: it waits for the server, whatever that has said to an earlier one. */
export const justDone = { finished: 1, isupload: 0, refusal: null } as const

/** In SQL: the task is done and the server hasn't taken it yet. Never NULL, so "not" can stand before it. */
export const UNSENT = '(finished is 1 and isupload is not 1)'
