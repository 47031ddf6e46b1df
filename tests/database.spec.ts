import { expect, test } from './fixtures'
import { sql } from './phoneDatabase'
import { tables as schema, toDoTables, type TableName } from '../src/common/sqllite_utils/schema'

const alwaysThere = (Object.keys(schema) as TableName[]).filter(
  (name) => !toDoTables.includes(name),
)

test('rows outlive a restart, and one window at a time works with them', async ({
  page,
  context,
}) => {
  await page.goto('/')
  const tables = async () =>
    (await sql(page, `select name from sqlite_schema where type = 'table'`)).flat()
  await expect.poll(tables).toEqual(expect.arrayContaining(alwaysThere))
  await sql(page, 'insert into tb_task (clientId, address) values (?, ?)', '3100456', `O'Hara "1"`)

  await page.reload()
  const rows = 'select clientId, address from tb_task'
  expect(await sql(page, rows)).toEqual([['3100456', `O'Hara "1"`]])
  await expect(page.getByRole('alert')).toBeHidden()

  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByRole('alert')).toContainText('另一个窗口')
  await page.close()
  await expect(second.getByRole('alert')).toBeHidden()
  expect(await sql(second, rows)).toHaveLength(1)
})

test('where the browser keeps no data, the app says so instead of losing it', async ({
  page,
  address,
}) => {
  // To the browser this is an address like any other, without the trust that localhost has.
  await page.goto(address.replace('localhost', '0.0.0.0'))
  await expect(page.getByRole('alert')).toContainText('https')
  await expect(sql(page, 'select 1')).rejects.toThrow('https')
})
