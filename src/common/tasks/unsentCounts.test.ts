import { beforeEach, expect, it } from 'vitest'
import { createStatement, type TableName } from '@/common/sqllite_utils/schema'
import { createTable, insertSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { storage } from '@/platform/storage'
import { taskTables, unsentCounts, type TaskTable } from '.'

async function keep(table: TableName, ...rows: object[]) {
  await createTable(createStatement(table))
  for (const row of rows) await insertSql(table, Object.keys(row).join(), [row])
}

beforeEach(async () => {
  await useMemoryDatabase()
  storage.set('userno', '1001')
})

const done = { finished: 1, isupload: 0 }

it('counts every kind that waits, but neither what was sent nor what is a colleague’s', async () => {
  await keep('tb_task', { copyUser: '1001', ...done }, { ...done, isupload: 1 }, { finished: 0 })
  await keep('tb_task_fh', done)
  await keep('tb_task_hb', { userNo: '1001', ...done }, { userNo: '1002', ...done })
  await keep('tb_task_pc', { copyUser: '1001', ...done })
  const visit = { visitor: '1001', remidermode: '电话催缴' }
  await keep('tb_task_ck', visit, { ...visit, isupload: 1 }, { visitor: '1001' })
  await keep('tb_data_list', { userno: '1001', ...done })
  await keep('tb_task_supply', { userNo: '1001', finished: 0 }, { userNo: '1001', finished: 1 })
  await keep('pht_record', { userno: '1001', isupload: '0' }, { userno: '1001', isupload: '1' })
  await keep('pht_record_billno', { userno: '1001' }, { userno: '1002' })
  const told = (await unsentCounts()).map(({ name, count }) => `${name}${count}`)
  expect(told.join(' ')).toBe('抄表2 换表拆表1 普查1 催费1 施工1 二供巡检1 照片2')
})

// An inspection is done on the server as it goes: `finished` only tells that it was begun.
const kept = (Object.keys(taskTables) as TaskTable[]).filter((table) => table !== 'tb_task_xj')
it.each(kept)('counts results of %s', async (table) => {
  const said = table === 'tb_task_ck' ? { remidermode: '电话催缴' } : {}
  await keep(table, { ...done, ...said })
  expect(await unsentCounts(), 'see kinds in unsentCounts.ts').toHaveLength(1)
})
