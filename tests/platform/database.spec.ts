import type { BrowserContext, Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { fillIn } from '../fillIn'
import { openApp } from '../openApp'
import { dialog, downloadBooks, photograph, reading, screen, signIn, tap } from '../steps'
import { tables as schema, toDoTables, type TableName } from '../../src/common/sqllite_utils/schema'

const alwaysThere = (Object.keys(schema) as TableName[]).filter(
  (name) => !toDoTables.includes(name),
)

/** The user turns to a window or away from it. A browser without a screen shows all of them. */
async function turn(page: Page, to: 'visible' | 'hidden') {
  const become = (state: string) => {
    Object.defineProperty(document, 'visibilityState', { value: state, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }
  await page.addInitScript(become, to) // for the next page that opens in it
  await page.evaluate(become, to)
}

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

test('a window in the background leaves the tasks to the one in hand, and hands them over whole', async ({
  page,
  context,
  servers,
}) => {
  await openApp(page)
  const second = await context.newPage()
  await second.goto('/')
  const notice = second.getByRole('alert')
  await expect(notice).toContainText('另一个窗口')
  await turn(second, 'hidden')
  await page.reload()
  await sql(page, 'select 1')
  await expect(notice).toBeVisible()

  await page.goto('/#/pages/data/dataExtract')
  await page.getByRole('button', { name: '展开' }).click()
  for (const book of ['青石巷水厂宿舍', '青石巷片区二册'])
    await page.getByRole('checkbox', { name: book }).click()
  await servers.fail('copy/getCopyData', { delay: 2000 }, { delay: 2000 })
  const loads = page.waitForRequest('**/copy/getCopyData')
  await tap(page, '下载')
  await tap(dialog(page), '确定')
  await loads
  await turn(page, 'hidden')
  await turn(second, 'visible')
  await tap(notice, '在这里继续')
  await expect(notice).toBeHidden()
  expect(await sql(second, 'select count(*) from tb_task')).toEqual([[5 + 60]])
  await turn(page, 'visible')
  await expect(page.getByRole('alert')).toContainText('另一个窗口')
})

test('a window whose server is silent hands over soon, and what it sent counts as unanswered', async ({
  page,
  context,
  servers,
}) => {
  const upload = async (from: Page) => {
    await tap(screen(from, '上传抄表'), '上传抄表')
    await tap(dialog(from, '是否上传已抄表数据'), '确定')
  }
  await openApp(page, '青石巷片区二册')
  await page.goto('/#/pages/data/copyMeterDetail?clientId=0102003311&sheetNo=010204')
  await reading(page).getByLabel('本期行至').fill('1640')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => sql(page, 'select thisTO from tb_task where finished = 1'))
    .toEqual([['1640']])
  await page.goto('/#/pages/data/dataUpload')
  await servers.fail('hv/uploadCopyData', { hang: true })
  const sent = page.waitForRequest('**/hv/uploadCopyData')
  await upload(page)
  await sent

  const second = await context.newPage()
  await second.goto('/#/pages/data/dataUpload')
  const notice = second.getByRole('alert')
  await tap(notice, '在这里继续')
  await expect(notice, 'the request would hang for a minute').toBeHidden({ timeout: 20_000 })
  const doubts = () => second.evaluate(() => localStorage.getItem('velmora.unansweredRows'))
  expect(await doubts()).toContain('0102003311')
  await upload(second)
  await expect(second.getByText('上传成功')).toBeVisible()
  expect(await doubts()).toBeNull()
})

test('no window goes on with what a form held before the other one worked on it', async ({
  page,
  context,
}) => {
  const report = '/#/pages/data/dcopy/EnginReport'
  const reason = (window: Page) => window.getByLabel('申请原因')
  await openApp(page)
  await page.goto(report)
  await fillIn(page, { 申请原因: '漏水' })
  const second = await context.newPage()
  await second.goto(report)
  await expect(second.getByRole('alert')).toContainText('另一个窗口')

  await fillIn(page, { 申请原因: '，表坏' })
  await tap(second.getByRole('alert'), '在这里继续')
  await expect(reason(second)).toHaveValue('漏水，表坏')
  await fillIn(second, { 申请原因: '，水压低' })
  await tap(page.getByRole('alert'), '在这里继续')
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
  await page.goto(report)
  await expect(reason(page)).toHaveValue('漏水，表坏，水压低')
})

test('a window that no longer answers is told, and keeps its page when its user comes back', async ({
  page,
  context,
}) => {
  await page.goto('/')
  await sql(page, 'select 1')
  const second = await context.newPage()
  await second.goto('/')
  const notice = second.getByRole('alert')
  await notice.waitFor()
  const began = () => page.evaluate(() => performance.timeOrigin)
  const first = await began()
  // No browser without a screen freezes a window.
  const frozen = page.evaluate(() => {
    const end = Date.now() + 15_000
    while (Date.now() < end);
  })
  await tap(notice, '在这里继续')
  await expect(notice).toContainText('没有响应')
  await frozen
  await page.waitForTimeout(1500)
  expect(await began()).toBe(first)
})

test('nobody works on in the name of who signs in in another window', async ({ page, context }) => {
  await signIn(page)
  await sql(page, 'select 1')
  await turn(page, 'hidden')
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
  await expect(second.getByRole('alert')).toBeHidden()
  await turn(page, 'visible')
  await expect(page.getByRole('alert')).toContainText('另一个窗口')
})

/** Runs code in the database's worker before its own. */
const changeWorker = (context: BrowserContext, code: string) =>
  context.route(/worker-.*\.js/, async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: code + (await response.text()) })
  })

test('tasks outlive a start at which the browser gives one of their files late', async ({
  page,
  context,
}) => {
  await openApp(page, '青石巷片区二册')
  // The library tries the browser with a file whose name begins with a dot.
  const refuseOne = `{
    const { prototype } = FileSystemFileHandle
    const open = prototype.createSyncAccessHandle
    let isRefused = false
    prototype.createSyncAccessHandle = function () {
      if (isRefused || this.name.startsWith('.')) return open.call(this)
      isRefused = true
      return Promise.reject(new DOMException('The former page has it', 'NoModificationAllowedError'))
    }
  }`
  await changeWorker(context, refuseOne)
  await page.reload()
  expect(await sql(page, 'select count(*) from tb_task')).toEqual([[60]])
})

test('whoever finds the files held for longer opens the app again, and has his tasks', async ({
  page,
  context,
}) => {
  await openApp(page, '青石巷片区二册')
  await changeWorker(
    context,
    `FileSystemFileHandle.prototype.createSyncAccessHandle = async () => {
      throw new DOMException('The former page has it', 'NoModificationAllowedError')
    };`,
  )
  await page.reload()
  const notice = page.getByRole('alert')
  await expect(notice).toContainText('无法保存数据')
  await context.unroute(/worker-.*\.js/)
  await tap(notice, '重新打开')
  await expect(notice).toBeHidden()
  expect(await sql(page, 'select count(*) from tb_task')).toEqual([[60]])
})

const iphone = `Object.defineProperty(navigator, 'userAgent', { value: 'iPhone' })`

/** Notes the database's files, so that `closeFiles` can close them. */
const rememberFiles = `{
  ${iphone}
  const { prototype } = FileSystemFileHandle
  const open = prototype.createSyncAccessHandle
  self.files = []
  prototype.createSyncAccessHandle = async function () {
    const file = await open.call(this)
    files.push(file)
    return file
  }
}`

/** As an iPhone does while the app is out of sight. */
const closeFiles = (page: Page) =>
  page.workers()[0].evaluate(() => {
    const { files } = self as unknown as { files: { close(): void }[] }
    for (const file of files) file.close()
  })

test('a page whose files the browser has closed begins anew, with what was typed', async ({
  page,
  context,
}) => {
  await changeWorker(context, rememberFiles)
  await openApp(page, '青石巷片区二册')
  await page.goto('/#/pages/data/copyMeterDetail?clientId=0102003311&sheetNo=010204')
  const figure = reading(page).getByLabel('本期行至')
  await figure.fill('1640')
  await closeFiles(page)
  await page.waitForFunction(() => performance.now() > 10_000)
  const begunAnew = page.waitForEvent('load')
  await figure.press('Enter')
  await begunAnew
  await expect(reading(page).getByText('17', { exact: true }), 'the usage of 1640').toBeVisible()
  await figure.press('Enter')
  await expect
    .poll(() => sql(page, 'select thisTO from tb_task where finished = 1'))
    .toEqual([['1640']])
})

test('such a page begins anew as soon as its user is back: the photo that he takes then stays', async ({
  page,
  context,
}) => {
  await page.addInitScript(iphone)
  await changeWorker(context, rememberFiles)
  await openApp(page, '青石巷片区二册')
  await page.goto('/#/pages/data/meterDetail/index?clientId=0102003311&sheetNo=010204')
  await expect(reading(page)).toContainText('0102003311')
  await page.waitForFunction(() => performance.now() > 12_000) // what a start still reads would tell it, too
  await closeFiles(page)
  const begunAnew = page.waitForEvent('load')
  await turn(page, 'visible')
  await begunAnew
  await photograph(page, () => tap(reading(page), '拍照'))
  await expect.poll(() => sql(page, 'select count(*) from pht_record')).toEqual([[1]])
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

test('a first start that broke off leaves a phone that works', async ({ page }) => {
  await fromOutside(page, async (root) => {
    for (const name of ['_doc', 'dbfile', '.opaque'])
      root = await root.getDirectoryHandle(name, { create: true })
    await root.getFileHandle('first', { create: true })
  })
  await page.goto('/')
  await expect.poll(() => sql(page, 'select count(*) from tb_task').catch(String)).toEqual([[0]])
})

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
  const begunAnew = page.waitForEvent('load')
  await tap(page.getByRole('alert'), '重新开始')
  await begunAnew
  // An address that is typed while the app starts is lost on it.
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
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
