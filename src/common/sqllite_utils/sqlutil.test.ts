import { beforeEach, expect, test } from 'vitest'
import { database } from '@/platform/database'
import { useMemoryDatabase } from '@/platform/database.memory'
import { columnsOf, createStatement, tables, type TableName } from './schema'
import * as downloads from './schema/downloadColumns'
import {
  createTable,
  createTables,
  createTables_ProList,
  createTables_process,
  deleteSql,
  dropTable,
  insertSql,
  insertSql_Add,
  insertSql_Addd,
  isForbidden,
  openDb,
  selectSql,
  together,
  updateSql,
} from './sqlutil'

beforeEach(async () => {
  await useMemoryDatabase()
  await createTables()
})

const readers = () => selectSql('select clientId, sfjt, finished from tb_task order by rowid')
/** Lets the database refuse single rows, as no table of the app would. */
const refuse = (client: string) =>
  database.run(`create trigger refuse before insert on tb_task when new.clientId = '${client}'
    begin select raise(abort, 'refused'); end`)

test('every table is created once and keeps its rows and its column order', async () => {
  await insertSql('tb_task', 'clientId', [{ clientId: '1' }])
  for (const table of Object.keys(tables) as TableName[]) {
    await createTable(createStatement(table), 'smartphone')
    const columns = await selectSql('select name from pragma_table_info(?)', undefined, [table])
    expect(columns.map(({ name }) => name)).toEqual(columnsOf(table))
  }
  expect(await readers()).toHaveLength(1)
})

test('a table of an older version gets the new columns before anything else runs, and keeps its rows', async () => {
  await useMemoryDatabase()
  const old = columnsOf('tb_task').filter((name) => !['copyId', 'newTO', 'yhdb'].includes(name))
  await database.run(`create table tb_task (${old.map((name) => `"${name}"`).join()}, "NEWto")`)
  await database.run(`insert into tb_task (clientId, thisTO) values ('1', '120')`)

  openDb()
  await createTables()
  await updateSql(`update tb_task set copyId = ?, yhdb = '1'`, 'smartphone', ['77'])
  expect(await selectSql('select clientId, thisTO, copyId, yhdb from tb_task')).toEqual([
    { clientId: '1', thisTO: '120', copyId: 77, yhdb: '1' },
  ])
  expect(await selectSql(`select name from sqlite_schema where type = 'table'`)).toHaveLength(1)
})

test('what a download stores fits its table', async () => {
  const targets = [
    [downloads.copyTaskColumns, 'tb_task'],
    [downloads.reviewTaskColumns, 'tb_task_fh'],
    [downloads.rereadTaskColumns, 'tb_task_fc'],
    [downloads.arrearsTaskColumns, 'tb_task_ck'],
    [downloads.censusTaskColumns, 'tb_task_pc'],
  ] as const
  for (const [columns, table] of targets) {
    await createTable(createStatement(table))
    expect(await insertSql(table, columns.join(), [{}])).toBe(1)
  }
})

test('values go in as text and come back as the column keeps them', async () => {
  const address = `O'Brien's "1号楼"; drop table tb_task --\n`
  const count = await insertSql('tb_task', 'clientId, address, newTo, sfjt, finished, isphoto', [
    { clientId: 1234, address, newTo: 1.5, finished: '0', isphoto: null },
    { clientId: '0012', address: true, newTo: '07', sfjt: 1, finished: false, isphoto: '12A' },
  ])
  expect(count).toBe(2)
  expect(
    await selectSql('select clientId, address, newTO, sfjt, finished, isphoto from tb_task'),
  ).toEqual([
    { clientId: '1234', address, newTO: '1.5', sfjt: 'undefined', finished: 0, isphoto: 'null' },
    { clientId: '0012', address: 'true', newTO: '07', sfjt: 1, finished: 'false', isphoto: '12A' },
  ])
  expect(await selectSql('select * from tb_task where clientId = ?', 'smartphone', ['x'])).toEqual(
    [],
  )
})

test('a refused row rejects the insert, the others stay', async () => {
  await refuse('2')
  const insert = insertSql(
    'tb_task',
    'clientId',
    [1, 2, 3].map((clientId) => ({ clientId })),
  )
  await expect(insert).rejects.toThrow('refused')
  expect((await readers()).map(({ clientId }) => clientId)).toEqual(['1', '3'])
  expect(await insertSql('tb_task', 'clientId', [])).toBe(0)
})

test('a full disk takes the whole batch back, and nothing of it is reported as stored', async () => {
  const { page_count } = (await selectSql('pragma page_count'))[0]
  await database.run(`pragma max_page_count = ${Number(page_count) + 5}`)
  const batch = {
    insert: 'tb_task',
    columns: ['clientId', 'address'],
    rows: Array.from({ length: 50 }, (_, i) => [i, 'x'.repeat(1000)]),
  }
  const { inserted, firstError } = await database.insertRows(batch)
  expect(firstError?.message).toContain('full')
  expect(await readers()).toHaveLength(inserted)
  // The next statement works as before.
  await insertSql('tb_task', 'clientId', [{ clientId: 'next' }])
  expect(await readers()).toHaveLength(inserted + 1)
})

test('statements run in the order in which they are issued', async () => {
  void insertSql('tb_task', 'clientId', [{ clientId: 'old' }])
  void dropTable('tb_task')
  void createTables()
  void insertSql('tb_task', 'clientId, finished', [{ clientId: 'new', finished: 0 }])
  const updated = updateSql('update tb_task set finished = ?', undefined, ['1'])
  const deleted = deleteSql('tb_task', 'finished = ?', undefined, ['0'])
  expect(await readers()).toEqual([{ clientId: 'new', sfjt: null, finished: 1 }])
  expect([await updated, await deleted]).toEqual([{ rowsAffected: 1 }, { rowsAffected: 0 }])
})

test('changes that belong together happen all or not at all', async () => {
  await insertSql('tb_task', 'clientId', [{ clientId: '1' }, { clientId: '2' }])
  await refuse('4')
  const replace = (clients: string[]) =>
    together([
      { sql: 'delete from tb_task where clientId <> ?', values: ['1'] },
      { insert: 'tb_task', columns: 'clientId', rows: clients.map((clientId) => ({ clientId })) },
    ])
  await expect(replace(['3', '4'])).rejects.toThrow('refused')
  expect(await readers()).toHaveLength(2)
  expect(await replace(['5', '6'])).toEqual([{ rowsAffected: 1 }, { rowsAffected: 2 }])

  const unless = (client: string) =>
    together([
      { sql: `delete from tb_task where clientId = '1'` },
      { unless: 'select 1 from tb_task where clientId = ?', values: [client] },
    ])
  expect(isForbidden(await unless('5').catch((error) => error))).toBe(true)
  expect(await readers()).toHaveLength(3)
  await unless('7')
  expect(await readers()).toHaveLength(2)
})

test('an error names the statement, never its values', async () => {
  const update = updateSql('update tb_task set hostPhone = ?', undefined, ['13800000000'])
  const error = await update.catch((reason) => reason)
  expect(error).toMatchObject({
    name: 'DatabaseError',
    statement: expect.stringMatching(/^update/),
  })
  expect(error.message).toContain('hostPhone')
  expect(JSON.stringify({ ...error, message: error.message })).not.toContain('138')
  await expect(dropTable('pht_record')).rejects.toThrow('no such table')
  await expect(insertSql('tb_task', 'clientId, hostPhone', [{}])).rejects.toThrow('hostPhone')
})

test('bills and households of the workflow engine find their columns', async () => {
  await createTables_process()
  await createTables_ProList()
  await insertSql_Add('tb_sys_data', [{ 单据编号: 'B1', 流程编码: 'F1' }])
  expect(await selectSql('select billno, flowcode, sysdate, isupload from tb_sys_data')).toEqual([
    { billno: 'B1', flowcode: 'F1', sysdate: 'undefined', isupload: 0 },
  ])
  const documents = ['110101199003071234', '11010119900307123X', '12345678']
  await insertSql_Addd(
    'tb_data_list',
    documents.map((户主证件号码) => ({ 户主证件号码 })),
  )
  const kept = await selectSql('select cardcredno, uparams from tb_data_list')
  expect(kept.map(({ cardcredno }) => cardcredno)).toEqual([documents[0], documents[1], 12345678])
  expect(kept[0].uparams).toBe('0')
})
