import { all, type Condition } from '@/common/sqllite_utils/condition'
import type { TableName } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isOwn, ownPhotos, ownTasks, UNSENT } from './owners'
import type { TaskTable } from './taskTables'

type Rows = readonly [table: TableName, waiting: Condition]

const results = (...tables: TaskTable[]): Rows[] =>
  tables.map((table) => [table, all(UNSENT, ownTasks(table))])

const own = (table: TableName, owner: string, waits: string): Rows => [
  table,
  all(waits, isOwn(owner)),
]

const notSent = 'isupload is not 1'

/** All that a user makes on the phone for a server, as he calls it. */
const kinds = {
  抄表: () => results('tb_task', 'tb_task_fh', 'tb_task_fc'),
  换表拆表: () => results('tb_task_hb', 'tb_task_cb'),
  周期检: () => results('tb_task_cycle'),
  普查: () => results('tb_task_pc'),
  催费: () => [
    ['tb_task_ck', all(notSent, `coalesce(remidermode, '') <> ''`, ownTasks('tb_task_ck'))],
  ],
  待办: () => [own('tb_sys_data', 'userno', UNSENT)],
  施工: () => [own('tb_data_list', 'userno', UNSENT)],
  二供巡检: () => [own('tb_task_supply', 'userNo', 'finished = 0')],
  照片: () => [
    ['pht_record', all(notSent, ownPhotos())],
    own('pht_record_billno', 'userno', notSent),
  ],
} satisfies Record<string, () => Rows[]>

async function count([table, { sql, values }]: Rows): Promise<number> {
  const select = `select count(*) n from "${table}" where ${sql}`
  // A utility whose bills don't come to the phone has no tables for them.
  const rows = await selectSql<{ n: number }>(select, 'smartphone', values).catch(() => [])
  return rows[0]?.n ?? 0
}

interface UnsentCount {
  name: string
  count: number
}

async function unsentCount(name: keyof typeof kinds): Promise<UnsentCount> {
  const counts = await Promise.all(kinds[name]().map(count))
  return { name, count: counts.reduce((sum, one) => sum + one, 0) }
}

/** All that the user has on this phone and no server has yet. */
export async function unsentCounts(): Promise<UnsentCount[]> {
  const counted = await Promise.all((Object.keys(kinds) as (keyof typeof kinds)[]).map(unsentCount))
  return counted.filter(({ count }) => count)
}
