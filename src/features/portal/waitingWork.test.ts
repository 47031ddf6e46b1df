import { beforeEach, expect, it } from 'vitest'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, insertSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { storage } from '@/platform/storage'
import { waitingWork } from './waitingWork'

const tables = ['tb_task', 'tb_task_pc', 'pht_record', 'pht_record_billno'] as const

beforeEach(async () => {
  await useMemoryDatabase()
  for (const table of tables) await createTable(createStatement(table))
  storage.set('userno', '1001')
})

const done = { finished: 1, isupload: 0 }
const photo = { userno: '1001', isupload: '0' }

it.each<[kind: string, table: (typeof tables)[number], row: object, action: string]>([
  ['抄表', 'tb_task', { copyUser: '1001', ...done }, '抄表上传'],
  ['照片', 'pht_record', { imgtype: 'jpg', ...photo }, '抄表上传'],
  // Where readers share their tasks, each sends what a colleague has left on the phone.
  ['照片', 'pht_record', { imgtype: 'jpg', ...photo, userno: '1002' }, '抄表上传'],
  ['照片', 'pht_record_billno', { imgtype: 'jpg', ...photo }, ''],
  ['普查', 'tb_task_pc', { copyUser: '1001', ...done }, ''],
])('tells of %s in %s, and leads only to what sends it', async (kind, table, row, action) => {
  await insertSql(table, Object.keys(row).join(), [row])
  expect(await waitingWork()).toMatchObject({ subject: `本机未上传：${kind}\u00a01`, action })
})
