import { tb_task_pc } from './schema/censusTable'
import {
  Signin,
  tb_task_cb,
  tb_task_ck,
  tb_task_cycle,
  tb_task_hb,
  tb_task_supply,
} from './schema/fieldTables'
import { tb_task, tb_task_again, tb_task_xj } from './schema/readingTables'
import { parameter, pht_record, pht_record_billno, tb_fees_list } from './schema/recordTables'
import { tb_data_list, tb_sys_data } from './schema/workflowTables'

export * from './schema/downloadColumns'

/** Every table: its columns in order with their declared types. Start-up creates them in this order. */
export const tables = {
  tb_task,
  tb_task_fh: tb_task_again,
  Signin,
  tb_task_fc: tb_task_again,
  tb_task_xj,
  tb_task_ck,
  tb_task_hb,
  tb_task_cb,
  tb_task_pc,
  tb_task_cycle,
  tb_task_supply,
  pht_record,
  tb_datatype: parameter,
  tb_task_ysxx: parameter,
  tb_fees_list,
  tb_sys_data,
  tb_data_list,
  pht_record_billno,
} as const

export type TableName = keyof typeof tables

/** Only there once the offline to-do list was switched on. */
export const toDoTables: readonly TableName[] = ['tb_sys_data', 'tb_data_list', 'pht_record_billno']

/** An integer column gives a text back when it was given one that isn't a whole number. */
type Value<Declared> = Declared extends `${'int' | 'INT'}${string}`
  ? number | string | null
  : string | null

export type TableRow<T extends TableName> = {
  -readonly [Column in keyof (typeof tables)[T]]: Value<(typeof tables)[T][Column]>
}

export function columnsOf(table: TableName): string[] {
  return Object.keys(tables[table])
}

/** Downloads go through these customer by customer; without an index that grows with the square. */
const foundByClient: readonly TableName[] = ['tb_task', 'tb_task_fh', 'tb_task_fc', 'pht_record']

/** The lists of books and customers find and count their rows in an index, without the rows themselves. */
const foundByBook: readonly TableName[] = ['tb_task', 'tb_task_fh', 'tb_task_fc']
const bookIndex =
  'sheetNo, copyNo, finished, isupload, cycleFinish, byyl, sheetName, xysl, copyUser, cbnf'

export function createStatement(table: TableName): string {
  const columns = Object.entries(tables[table]).map(([name, type]) => `"${name}" ${type}`)
  const index = (name: string, on: string) =>
    `create index if not exists "${table}_${name}" on "${table}" (${on})`
  return [
    `create table if not exists "${table}" (${columns.join(', ')})`,
    ...(foundByClient.includes(table) ? [index('client', 'clientId')] : []),
    ...(foundByBook.includes(table) ? [index('book', bookIndex)] : []),
  ].join('; ')
}
