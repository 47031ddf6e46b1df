import type { Locator, Page, Route } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { customer, dialog, key, screen, tap } from '../steps'

const BOOK = '河东新村' // 400 customers
const OTHER = '青石巷水厂宿舍'

const card = (page: Page, name: string) => page.getByRole('button', { name })

async function search(page: Page, field: string, text: string) {
  await page.getByRole('button', { name: '请选择查询条件' }).click()
  await page.getByPlaceholder(field).fill(text)
  await page.keyboard.press('Enter') // the search key of the phone's keyboard
}

test('a reader finds his way from the books to a customer and back', async ({ page }) => {
  await openApp(page, BOOK, OTHER)
  // Three readings, one of them with the server. The second customer's meter still waits for its check.
  await sql(
    page,
    `update tb_task set finished = 1, isupload = copyNo = 3, thisTO = preTo + 18, byyl = 18,
      cycleFinish = case copyNo when 2 then '1' else '' end
      where sheetNo = '010218' and copyNo <= 3`,
  )

  await page.goto('/#/pages/data/copyMeterInformation')
  await expect(card(page, OTHER)).toContainText('未抄表总户数:5')
  for (const count of ['未抄表总户数:397', '已抄用户数：3', '抄表水量:54', '已抄未传户数：2'])
    await expect(card(page, BOOK)).toContainText(count)
  await card(page, BOOK).click()

  const done = page.getByRole('tab', { name: '已办任务(2)' })
  await expect(page.getByRole('tab', { name: '待办任务(398)' })).toBeVisible()
  await expect(customer(page, 2)).toContainText('未周期检')
  await done.click()
  await expect(customer(page, 1)).toContainText('未上传')
  await expect(customer(page, 3)).toContainText('已上传')
  await expect(customer(page, 4)).toBeHidden()

  await page.getByRole('tab', { name: '待办任务' }).click()
  await search(page, '请输入顺序号', '399')
  await expect(customer(page, 4)).toBeHidden()
  await customer(page, 399).click()
  await expect(screen(page, '抄表详情')).toBeVisible()
  await sql(page, `update tb_task set finished = 1 where sheetNo = '010218' and copyNo = 399`)
  await page.goBack()

  // He is read, so the search has nothing left to show: the other customers are back.
  await expect(page.getByRole('tab', { name: '待办任务(397)' })).toBeVisible()
  await expect(customer(page, 4)).toBeVisible()
})

test('a list keeps its place while a customer is open', async ({ page }) => {
  await openApp(page, BOOK)
  await page.goto('/#/pages/data/copyMeterInformation')
  await card(page, BOOK).click()
  await expect(customer(page, 1)).toBeVisible()

  await page.mouse.move(200, 600)
  await expect(async () => {
    await page.mouse.wheel(0, 20_000)
    await expect(customer(page, 400)).toBeInViewport({ timeout: 100 })
  }).toPass({ timeout: 10_000 })
  // A quick thumb taps as soon as the list rests. A click from here would wait until the row takes it.
  await customer(page, 400).evaluate(async (row) => {
    row.closest('.row-list')!.scrollBy(0, -9)
    await new Promise((rest) => setTimeout(rest, 50))
    const { x, y } = row.getBoundingClientRect()
    ;(document.elementFromPoint(x + 100, y + 20) as HTMLElement).click()
  })
  await expect(screen(page, '抄表详情')).toBeVisible()
  await page.goBack()
  await expect(customer(page, 400)).toBeInViewport()
})

test('more rows come below those that are on the screen', async ({ page }) => {
  await openApp(page, BOOK)
  await page.goto('/#/pages/data/copyMeterListFerrant?sheetNo=010218')
  await customer(page, 1).hover()
  await page.mouse.wheel(0, 20_000)
  await expect(customer(page, 40)).toBeInViewport()
  await page.getByRole('button', { name: '加载更多' }).click()
  await expect(customer(page, 41)).toBeVisible()
  await expect(customer(page, 40)).toBeInViewport()
})

test('an empty list leads only to a download that the utility has', async ({ page }) => {
  await openApp(page)
  const books = '/#/pages/business/bcopy/levyFeesInformation'
  await page.goto(books)
  await expect(page.getByText('本单位未开通催费数据下载')).toBeVisible()
  await page.goto(`/?on=showTemplate,loaderFee${books.slice(1)}`)
  await tap(page, '催费数据下载')
  await tap(screen(page, '数据下载'), '下载')
  await expect(dialog(page, '下载列表').getByText('催费数据下载')).toBeVisible()
})

test('the home tab tells how much waits, and leads to its upload', async ({ page }) => {
  await openApp(page, OTHER)
  const waiting = page.getByText('本机未上传')
  await expect(waiting).toBeHidden()
  await sql(page, 'update tb_task set finished = 1, isupload = 0 where rowid < 4')
  await sql(page, `insert into pht_record (imgtype, isupload, userno) values ('jpg', '0', '1001')`)
  await page.reload()
  await expect(waiting).toHaveText('本机未上传：抄表 3，照片 1')
  await tap(page.locator('section', { has: waiting }), '抄表上传')
  await screen(page, '上传抄表').waitFor()
  await sql(page, 'update tb_task set isupload = 1')
  await page.goBack()
  await expect(waiting).toHaveText('本机未上传：照片 1')
})

test('the entries of the home tab stay where they came into sight, above what comes later', async ({
  page,
}) => {
  await openApp(page, OTHER)
  await sql(page, 'update tb_task set finished = 1, isupload = 0 where rowid < 4')
  let answer = () => {}
  const isAnswered = new Promise<void>((resolve) => (answer = resolve))
  const hold = async (route: Route) => {
    await isAnswered
    await route.continue()
  }
  await page.route('**/message/last*', hold, { times: 1 })
  const fail = async (route: Route) => {
    await isAnswered
    await route.abort()
  }
  await page.route('**/menus/mobile/workorder*', fail, { times: 1 })
  await page.evaluate(() => localStorage.setItem('velmora.username', '"河东片区抄表员许望舒"'))
  await page.reload()

  const entries = page.getByRole('heading', { name: '服务入口' })
  const top = async (text: Locator) => (await text.boundingBox())!.y
  await expect(entries).toBeVisible()
  const place = await top(entries)
  await expect(page.getByText('本机未上传：抄表')).toBeVisible()
  answer()
  const message = page.getByText('6月抄表任务已下发')
  await expect(message).toBeVisible()
  await expect(page.getByText('内容未更新')).toBeVisible()
  expect(await top(entries)).toBe(place)
  expect(await top(message)).toBeGreaterThan(place)

  await tap(page, '我的')
  await expect(key(page, '退出登录')).toBeVisible()
  await tap(page, '首页')
  await expect(entries).toBeVisible()
  expect(await top(message)).toBeLessThan(await top(entries))
})

test('the newest message takes the place of the former one, and moves nothing', async ({
  page,
}) => {
  await openApp(page)
  const entries = page.getByRole('heading', { name: '服务入口' })
  const top = async (text: Locator) => (await text.boundingBox())!.y
  const message = page.getByText('复核结果待确认')
  await expect(page.getByText('6月抄表任务已下发')).toBeVisible()
  const place = await top(entries)
  await tap(page, '点击查看')
  await tap(page, '返回')
  await expect(message).toBeVisible()
  expect(await top(message)).toBeLessThan(place)

  // It leads nowhere, but can still be read.
  await tap(page, '点击查看')
  await expect(page.getByText('请配置正确的地址！')).toBeVisible()
  await expect(message).toBeVisible()

  let answer = () => {}
  const isAnswered = new Promise<void>((resolve) => (answer = resolve))
  const hold = (route: Route) => isAnswered.then(() => route.continue())
  await page.route('**/message/last*', hold, { times: 1 })
  await tap(page, '我的')
  await expect(key(page, '退出登录')).toBeVisible()
  await tap(page, '首页')
  await expect(entries).toBeVisible()
  answer()
  const next = page.getByText('端午节值班安排')
  await expect(next).toBeVisible()
  await expect(message).toBeHidden()
  expect(await top(next)).toBeLessThan(place)
  expect(await top(entries)).toBe(place)
})
