import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { dialog, downloadBooks, signIn, tap } from '../steps'
import { tables as schema, toDoTables, type TableName } from '../../src/common/sqllite_utils/schema'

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

test('nobody works on in the name of who signs in in another window', async ({ page, context }) => {
  await signIn(page)
  await sql(page, 'select 1')
  const second = await context.newPage()
  await second.goto('/#/pages/user/login')
  // The notice about the other window soon lies over the button.
  await second.getByPlaceholder('账号').fill('1002')
  await second.getByPlaceholder('密码').fill('123456')
  await second.getByPlaceholder('请输入验证码').fill('8888')
  await second.getByRole('button', { name: '登录', exact: true }).dispatchEvent('click')
  const question = dialog(second, '切换工号')
  const home = second.getByRole('heading', { name: '服务入口' })
  await expect(home.or(question)).toBeVisible()
  if (await question.isVisible()) await tap(question, '确定')
  await expect(home).toBeVisible()
  // The first window begins anew, and leaves the tasks to this one.
  await expect(page.getByRole('alert')).toContainText('另一个窗口')
  await expect(second.getByRole('alert')).toBeHidden()
})

/** What the browser keeps for the app, as another page of the same origin finds it. */
async function fromOutside(page: Page, change: (root: FileSystemDirectoryHandle) => Promise<void>) {
  await page.goto('/demo/health')
  await expect
    .poll(() =>
      page.evaluate(
        `navigator.storage.getDirectory().then(${change}).then(() => 'done', (error) => error.name)`,
      ),
    )
    .toBe('done')
}

test('tasks that the browser threw away are told, not passed over', async ({ page }) => {
  const notice = page.getByRole('alert')
  await openApp(page, '青石巷片区二册')
  await fromOutside(page, (root) => root.removeEntry('_doc', { recursive: true }))

  await page.goto('/')
  await expect(notice).toContainText('本机数据已丢失')
  await page.reload()
  await expect(notice, 'nobody has read it yet').toContainText('请重新下载数据')
  await notice.getByRole('button', { name: '知道了' }).click()
  await page.reload()
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
  await expect(notice).toBeHidden()
})

test('a damaged database is put aside, and the reader can go on', async ({ page }) => {
  await openApp(page, '青石巷片区二册')
  await fromOutside(page, async (root) => {
    const folder = await root.getDirectoryHandle('_doc')
    const database = await folder.getDirectoryHandle('dbfile')
    const pool = await database.getDirectoryHandle('.opaque')
    for await (const file of pool.values()) {
      if ((await (file as FileSystemFileHandle).getFile()).size < 10_000) continue
      const stream = await (file as FileSystemFileHandle).createWritable({ keepExistingData: true })
      await stream.write({ type: 'write', position: 4096, data: 'no database any more' })
      await stream.close()
    }
  })

  await page.goto('/')
  await page.getByRole('alert').getByRole('button', { name: '重新开始' }).click()
  await expect(page.getByRole('alert')).toBeHidden()
  await downloadBooks(page, '010204')
  const aside = await page.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('_doc')
    const names: string[] = []
    for await (const name of (await folder.getDirectoryHandle('damaged')).keys()) names.push(name)
    return names
  })
  expect(aside).toEqual([expect.stringMatching(/^smartphone-\d+\.db$/)])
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
