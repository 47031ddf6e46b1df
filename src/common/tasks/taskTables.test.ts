import { beforeEach, expect, test } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { taskKey, taskKeySql, type TaskTable } from '.'

beforeEach(newPhone)

const readings = [
  { clientId: '01', copyId: 7, scantime: '202606', meterNo: 'A' },
  { clientId: '01', copyId: 8, scantime: '202606', meterNo: 'B' },
  { clientId: '01', copyId: 7, scantime: '202607', meterNo: 'A' },
  { clientId: '01', copyId: 'undefined', scantime: '202606', meterNo: 'A', sheetNo: '1' },
  { clientId: '01', copyId: null, scantime: '202606', meterNo: 'B', sheetNo: '1' },
]
const surveys = [
  { clientId: '01', id: 1 },
  { clientId: '01', id: 2 },
  { clientId: '02', id: 1 },
]

test.each<[TaskTable, object[]]>([
  ['tb_task', readings],
  ['tb_task_pc', surveys],
  ['tb_task_hb', surveys],
])('each task of %s has a name of its own, the same for the database', async (table, rows) => {
  await onPhone(table, ...rows)
  const stored = await selectSql<{ named: string }>(
    `select *, ${taskKeySql(table, 'task')} named from ${table} task order by rowid`,
  )
  expect(new Set(stored.map(({ named }) => named)).size).toBe(rows.length)
  expect(stored.map((row) => taskKey(table, row as never))).toEqual(
    stored.map(({ named }) => named),
  )
})

test('a row that arrives anew with its id missing in another way is the same task', () => {
  const task = { clientId: '01', meterNo: 'A', sheetNo: '1' }
  const names = [undefined, null, '', 'undefined'].map((copyId) =>
    taskKey('tb_task', { ...task, copyId, scantime: copyId }),
  )
  expect(new Set(names).size).toBe(1)
})
