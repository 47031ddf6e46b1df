import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import { customer, openFromWorkbench } from '../steps'

/** Everything that the office sends to be seen again lies in one book. */
async function openBook(page: Page, what: '复核' | '复抄', books: string, edition = 'halvenoreg') {
  const app = `/?edition=${edition}&on=showTemplate,showAding`
  await page.goto(`${app}#/pages/data/dataExtract`)
  await page.getByRole('button', { name: '下载', exact: true }).tap()
  await page.getByRole('button', { name: `${what}数据下载` }).tap()
  await page.getByText(`${what}数据下载成功`).waitFor()
  if (what === '复核') await page.getByRole('button', { name: '确定' }).tap()
  await page.goto(`${app}#/pages/business/reviewMeter/${books}`)
  await page.getByRole('button', { name: /总户数/ }).tap()
}

const screenOf = (page: Page) => page.locator('.reading-page').filter({ visible: true })
const dialog = (page: Page, text: string) => page.getByRole('dialog').filter({ hasText: text })
const isUploaded = async (page: Page, table: string, copyNo: number) =>
  (await sql(page, `select isupload from ${table} where copyNo = ?`, copyNo))[0][0]

/** Types a reading so many cubic metres above the previous one and saves it. */
async function read(page: Page, usage: number) {
  const field = screenOf(page).getByLabel('本期行至')
  const previous = await screenOf(page).locator('.previous dd').innerText()
  await field.fill(String(parseInt(previous) + usage))
  await screenOf(page).getByRole('button', { name: '保存', exact: true }).tap()
}

test('a review is asked about, saved with a memo, and stays when the server refuses it by name', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await openBook(page, '复核', 'copytoreview')
  await expect(page.getByRole('tab', { name: '未抄表用户(12)' })).toBeVisible()
  await customer(page, 4).tap()
  await expect(page.getByRole('heading', { name: '复核详情' })).toBeVisible()
  await read(page, 30)
  await dialog(page, '本期水量大于上限！').getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()

  await screenOf(page).getByLabel('抄表备注').fill('已与用户核对')
  await page.getByRole('button', { name: '备注保存' }).tap()
  await expect(page.getByText('备注保存成功')).toBeVisible()
  await page.getByRole('button', { name: '下一户' }).tap()
  await read(page, 3)
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '返回' }).last().tap()
  await expect(page.getByRole('tab', { name: '已抄表用户(2)' })).toBeVisible()

  const [[refused]] = await sql(page, 'select clientId from tb_task_fh where copyNo = 4')
  await servers.fail('copy/uploadCopyData', { refuse: [refused] } as never)
  await page.goto('/?on=showTemplate#/pages/data/dataUpload')
  await page.getByRole('button', { name: '上传复核', exact: true }).tap()
  await expect.poll(() => isUploaded(page, 'tb_task_fh', 5)).toBe(1)
  expect(await isUploaded(page, 'tb_task_fh', 4)).toBe(0)
})

test('a reading is taken again, sent at once, and none goes on a meter below the last one', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await openBook(page, '复抄', 'copyduplicate')
  await page.getByRole('button', { name: '表册号：' }).first().tap()
  await expect(page.getByRole('heading', { name: '复抄详情' })).toBeVisible()
  await read(page, -1)
  await expect(page.getByText('您输入的本期行至小于上期 有误 请确认！')).toBeVisible()
  await read(page, 9)
  await expect(page.getByText('已上传', { exact: true })).toBeVisible()
  const [{ body }] = await servers.received('copy/uploadCopyData')
  expect(body.param).toMatchObject([{ taskType: 5, extendId: expect.stringMatching(/^7\d{4}$/) }])
})

test('Tarvish sends a review back', async ({ page, servers }) => {
  await openApp(page)
  await openBook(page, '复核', 'copytoreview', 'tarvish')
  await customer(page, 4).tap()
  await page.getByRole('button', { name: '菜单' }).last().tap()
  await page.getByRole('button', { name: '退单' }).tap()
  await expect(page.getByRole('tab', { name: '未抄表用户(11)' })).toBeVisible()
  await expect(customer(page, 4)).toBeHidden()
  expect(await servers.received('copy/backAssign')).toHaveLength(1)
})

test('a menu leads to any meter on the phone by its account number', async ({ page, servers }) => {
  await openApp(page, '青石巷片区二册')
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await openFromWorkbench(page, '抄表录入')
  const account = page.getByPlaceholder('请输入户号').last()
  await account.fill('99')
  await page.getByRole('button', { name: '确定' }).last().tap()
  await expect(page.getByText('未查找到数据')).toBeVisible()
  await account.fill('0102003311')
  await page.getByRole('button', { name: '确定' }).last().tap()
  await screenOf(page).getByPlaceholder('请输入补充水量').fill('2')
  await read(page, 9)
  await expect(page.getByText('已上传', { exact: true })).toBeVisible()
  const [{ body }] = await servers.received('copy/uploadCopyData')
  expect(body.param).toMatchObject([{ clientId: '0102003311', waterSupplement: 2 }])

  await page.goto('/#/pages/business/bcopy/copyMeterAreaList')
  await page.getByRole('button', { name: '河东片区' }).tap()
  await expect(page.getByRole('button', { name: '青石巷片区二册' })).toBeVisible()
})
