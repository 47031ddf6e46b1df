import type { Page } from '@playwright/test'
import { field, fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import { dialog, downloadBooks, key, row, screen, tab, tap } from '../steps'

const BOOK = '青石巷片区二册'
const open = (page: Page, path: string) =>
  page.goto(`/?on=showTemplate,censusTemplate,loaderFee#/pages/data/${path}`)
const told = (page: Page, text: string) =>
  expect(page.locator('.van-toast').getByText(text)).toBeVisible()

/** The page has done its work and goes by itself. */
const isLeft = (page: Page, title: string) => expect(screen(page, title)).toBeHidden()

async function downloadTasks(page: Page) {
  await open(page, 'dataExtract')
  await tap(page, '下载')
  await page.getByText('普查数据下载').click()
  await told(page, '数据下载成功')
}

async function submit(page: Page) {
  await tap(page, '提交')
  await tap(page, '确定')
}

async function sendAll(page: Page) {
  await open(page, 'census/censusListupload')
  await expect(page.getByText('合计 1')).toBeVisible()
  await tap(page, '提交')
  await isLeft(page, '普查上传')
}

async function openForAudit(page: Page, clientId: string) {
  await open(page, 'census/auditcensusList')
  await row(page, BOOK).click()
  await row(page, clientId).click()
}

test('a survey made without a network outlives a new period, is rejected, and is corrected', async ({
  page,
  context,
  servers,
}) => {
  test.slow()
  await openApp(page, BOOK)
  await downloadTasks(page)
  await open(page, 'census/censusList')
  await row(page, BOOK).click()
  const customer = row(page, '户号：')
  const clientId = /户号：(\d+)/.exec((await customer.textContent())!)![1]
  await customer.click()
  await key(page, '暂存').waitFor()

  const photographMeter = () => photographField(page, '表情况（必填，至少两张）')
  await photographMeter()
  await context.setOffline(true)
  await field(page, '普查表身号').getByRole('textbox').tap()
  await page.keyboard.type('520119046') // over the number on file
  await fillIn(page, { 口径: '不相符', 普查口径: 'DN25', 水表行至: '99999', 表箱号: 'BX 12' })
  await fillIn(page, { 普查地址: '青石巷10号', 用水状态: '表坏' })
  await photographMeter()
  const isListedAsDone = () => expect(tab(page, '已普查(1)')).toBeVisible()
  await submit(page)
  await isListedAsDone()

  // It was checked for two photos, so a bad one goes only once there is a better one.
  await tab(page, '已普查(1)').click()
  await row(page, clientId).click()
  const photo = (does: string, place = 1) => key(page, `${does}表情况（必填，至少两张）${place}`)
  await photo('删除').tap()
  await told(page, '至少保留2张图片，请先补拍再删除')
  await photographMeter()
  await photo('删除', 3).waitFor()
  await photo('删除').tap()
  await photo('撤销删除').tap()
  await photo('删除').tap()
  await photo('撤销删除').waitFor()
  await submit(page)
  await isListedAsDone()
  await context.setOffline(false)

  await page.request.post('/demo/period')
  await downloadBooks(page, BOOK)
  await sendAll(page)
  const photos = (await servers.received('file/upload')) as { body: { filename: string } }[]
  const [{ body }] = await servers.received('api/v1/survey/upload')
  expect(body).toMatchObject([
    {
      clientId,
      surveyMeterNo: '520119046',
      surveyCaliber: '25',
      meterBoxNo: 'BX12',
      surveyReading: '99999',
      backReason: null,
    },
  ])
  // The deleted one may have gone out before the network went.
  expect(body[0].photoFile.split(',').sort()).toEqual(
    photos
      .slice(-2)
      .map(({ body: { filename } }) => filename)
      .sort(),
  )

  await openForAudit(page, clientId)
  await tap(page, '驳回')
  await told(page, '请选择驳回原因')
  await fillIn(page, { 驳回原因: '照片不清', 备注: '请重拍表盘' })
  await tap(page, '驳回')
  await expect(page.getByRole('tab', { name: /已普查\([1-9]/ })).toBeVisible()

  await downloadTasks(page)
  await open(page, 'census/censusList')
  await row(page, BOOK).click()
  const rejected = row(page, clientId)
  await expect(rejected).toContainText('驳回原因：照片不清')
  await rejected.click()
  await photographMeter()
  await submit(page)
  await isListedAsDone()
  await sendAll(page)

  await openForAudit(page, clientId)
  await tap(page, '同意')
  await isLeft(page, '普查详情')
  await page.getByRole('tab', { name: /已普查/ }).click()
  await row(page, clientId).click()
  await expect(page.getByText('上次普查附件信息')).toBeVisible()
  await expect(page.getByRole('button', { name: /^表情况/ })).toHaveCount(3)
  expect(await sql(page, 'select count(*) from tb_task_pc where isupload = 1')).toEqual([[1]])
})

test('a meter without a household is recorded, and found again', async ({ page }) => {
  await openApp(page)
  await open(page, 'census/censusTableno')
  await fillIn(page, {
    普查表身号: '418999001',
    普查口径: 'DN20',
    水表行至: '0',
    普查地址: '粮站弄后院',
    表箱号: 'BX-7',
    片区: '河东片区',
    运行情况: '停走',
  })
  for (let photo = 0; photo < 3; photo++) await photographField(page, '表情况（必填，最少三张）')
  await submit(page)
  await isLeft(page, '有表无户新建')

  await open(page, 'census/querytableuser')
  await page.getByPlaceholder('请输入地址').fill('粮站弄后院')
  await tap(page, '查询')
  await row(page, '418999001').click()
  await expect(dialog(page)).toContainText('有表无户,停走')
})
