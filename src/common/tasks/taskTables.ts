import type { Condition } from '@/common/sqllite_utils/condition'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'

/** What the user is told of a task on which he can't work any more. */
export const TASK_GONE = '任务已上传或已不在手机上'

interface Names<Column> {
  customer: Column
  /** The server's own names for the task. */
  id: readonly Column[]
  /** They tell a customer's tasks apart where the server gave no id. */
  otherwise: readonly Column[]
  /** Whose task and whose result it is. A download fills it. */
  owner: Column
  /** Where the edition doesn't keep readers apart, each also sees, sends and replaces what his colleagues have. */
  common: boolean
}

const naming = <T extends TableName>(_: T, names: Names<keyof TableRow<T> & string>) =>
  names as Names<string>

const again = (table: 'tb_task_fh' | 'tb_task_fc') =>
  naming(table, {
    customer: 'clientId',
    id: ['extendId'],
    otherwise: ['meterNo', 'sheetNo'],
    owner: 'copyUser',
    common: true,
  })

const meterWork = (table: 'tb_task_hb' | 'tb_task_cb') =>
  naming(table, {
    customer: 'clientId',
    id: ['id'],
    otherwise: ['oldMeterNo'],
    owner: 'userNo',
    common: false,
  })

/** How the phone's tasks are told apart. A customer may have several of a kind: two meters, two surveys. */
export const taskTables = {
  tb_task: naming('tb_task', {
    customer: 'clientId',
    id: ['copyId', 'scantime'],
    otherwise: ['meterNo', 'sheetNo', 'scantime'],
    owner: 'copyUser',
    common: true,
  }),
  tb_task_fh: again('tb_task_fh'),
  tb_task_fc: again('tb_task_fc'),
  tb_task_pc: naming('tb_task_pc', {
    customer: 'clientId',
    id: ['id'],
    otherwise: ['meterNo', 'sheetNo'],
    owner: 'copyUser',
    common: false,
  }),
  tb_task_ck: naming('tb_task_ck', {
    customer: 'clientid',
    id: ['reminderid'],
    otherwise: ['meterid', 'sheetno'],
    owner: 'visitor',
    common: true,
  }),
  tb_task_xj: naming('tb_task_xj', {
    customer: 'clientId', // stays empty: an inspection isn't about one customer
    id: ['checkid'],
    otherwise: ['checktype', 'checkcontent'],
    owner: 'checkuser',
    common: false,
  }),
  tb_task_hb: meterWork('tb_task_hb'),
  tb_task_cb: meterWork('tb_task_cb'),
  tb_task_cycle: naming('tb_task_cycle', {
    customer: 'clientId',
    id: ['copyId'],
    otherwise: ['meterNo'],
    owner: 'userNo',
    common: true,
  }),
} as const

export type TaskTable = keyof typeof taskTables

/** A reading can be taken into them: the month's tasks, reviews and readings to take again. */
export const readingTables = ['tb_task', 'tb_task_fh', 'tb_task_fc'] as const
export type ReadingTable = (typeof readingTables)[number]

export const isTaskTable = (table: string): table is TaskTable => Object.hasOwn(taskTables, table)

/** What a task is known by, whether it comes from the database, a server or a page. */
export type TaskLike<T extends TableName> = Partial<Record<keyof TableRow<T>, unknown>>

/**
 * The text that names a task for good, whatever row a download gives it: photos, drafts and typed numbers keep it.
 * Empty text and what the server left out are the same.
 */
export function taskKey<T extends TaskTable>(table: T, row: TaskLike<T>): string {
  const { customer, id, otherwise } = taskTables[table]
  const value = (column: string) => text((row as Record<string, unknown>)[column])
  const [first] = id
  const named = value(first) ? id : otherwise
  const parts = [value(first) ? 'id' : 'meter', value(customer), ...named.map(value)]
  return [table, ...parts].join('|')
}

/** In SQL: the row is this task. */
export const isTask = <T extends TaskTable>(table: T, row: TaskLike<T>): Required<Condition> => ({
  sql: `${taskKeySql(table)} = ?`,
  values: [taskKey(table, row)],
})

/** The table and the customer of a task, also once its row has left the phone. */
export function namedBy(task: string): { table?: TaskTable; customer?: string } {
  const [table, , customer] = task.split('|')
  return isTaskTable(table) ? { table, customer } : {}
}

const textOf = (column: string) =>
  `case when coalesce(${column}, '') in ('', 'undefined', 'null') then '' else ${column} end`

/** The same in SQL, about the rows of the table or of its alias. */
export function taskKeySql(table: TaskTable, alias: string = table): string {
  const { customer, id, otherwise } = taskTables[table]
  const value = (column: string) => textOf(`"${alias}"."${column}"`)
  const key = (kind: string, names: readonly string[]) =>
    [`'${table}|${kind}'`, ...[customer, ...names].map(value)].join(` || '|' || `)
  return `case when ${value(id[0])} <> '' then ${key('id', id)} else ${key('meter', otherwise)} end`
}
