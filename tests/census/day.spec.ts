import type { Page } from '@playwright/test'
import { fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { dialog, key, row, screen, tab, tap } from '../steps'

const SWITCHES = 'showTemplate,censusTemplate,loaderFee'
/** The app starts anew each time. */
async function open(page: Page, path: string) {
  await page.goto('about:blank')
  await page.goto(`/?on=${SWITCHES}#/pages/${path}`)
}

async function download(page: Page, what: string, says: string) {
  await open(page, 'data/dataExtract')
  await tap(page, '下载')
  await page.getByText(what).click()
  await expect(page.getByText(says).first()).toBeVisible()
}

async function submit(page: Page) {
  await tap(page, '提交')
  await tap(dialog(page), '确定')
}

test('surveys and visits of a day without a network arrive once, as the pages show them', async ({
  page,
  context,
  servers,
}) => {
  test.slow()
  await openApp(page, '青石巷片区二册')
  await download(page, '普查数据下载', '数据下载成功')
  await download(page, '催费数据下载', '催费数据下载成功')
  await tap(dialog(page), '确定')

  // Two surveys; the first is put right after it was submitted.
  await open(page, 'data/census/censusList')
  await row(page, '青石巷片区二册').click()
  await expect(tab(page, '已普查(0)')).toBeVisible()
  const surveyed: string[] = []
  for (const reading of ['99998', '99999']) {
    const customer = row(page, '户号：')
    surveyed.push(/户号：(\d+)/.exec((await customer.textContent())!)![1])
    await customer.click()
    await key(page, '暂存').waitFor()
    await photographField(page, '表情况（必填，至少两张）')
    await context.setOffline(true) // the app has shown its camera by then
    await photographField(page, '表情况（必填，至少两张）')
    await fillIn(page, {
      水表行至: reading,
      表箱号: 'BX1',
      普查地址: '青石巷10号',
      用水状态: '正常',
    })
    await submit(page)
    // The photo's own words may come last.
    await expect(page.getByText(/已保存，(请在“普查上传”中|联网后)上传/).first()).toBeVisible()
    await expect(tab(page, `已普查(${surveyed.length})`)).toBeVisible()
  }
  await tab(page, '已普查(2)').click()
  await expect(row(page, surveyed[0])).toContainText('未上传')
  await row(page, surveyed[0]).click()
  await fillIn(page, { 水表行至: '99990' })
  await submit(page)
  await expect(screen(page, '普查详情')).toBeHidden()

  // The office's new tasks come in the middle, and a photo is refused at first.
  await context.setOffline(false)
  await servers.fail('file/upload', { code: 500, msg: '文件名不合法' })
  await open(page, 'data/census/censusListupload')
  await expect(page.getByText('合计 2')).toBeVisible()
  await tap(page, '提交')
  await expect(page.getByText('合计 1')).toBeVisible()
  await expect(screen(page, '普查上传')).toContainText('文件名不合法')
  await tap(page, '提交')
  await expect(screen(page, '普查上传')).toBeHidden()
  await download(page, '普查数据下载', '数据下载成功')
  const surveys = await servers.received('api/v1/survey/upload')
  const readings = surveys.flatMap(({ body }: { body: Record<string, string>[] }) =>
    body.map(({ clientId, surveyReading }) => [clientId, surveyReading]),
  )
  expect(readings.sort()).toEqual([
    [surveyed[0], '99990'],
    [surveyed[1], '99999'],
  ])

  // A visit whose answer is lost isn't sent again unasked, and the office's next list settles it.
  await open(page, 'business/bcopy/levyFeesInformation')
  await row(page, '青石巷片区一册').click()
  await row(page, '0102003152').click()
  await servers.fail('fee/reminderFeeUpload', { gateway: 502 })
  await fillIn(page, { 备注: '月底前缴清' })
  await submit(page)
  await expect(page.getByText('未能上传，已保存在手机上')).toBeVisible()
  await row(page, '0102003152').click()
  await submit(page)
  await tap(dialog(page, '上次提交结果不明'), '取消')
  await download(page, '催费数据下载', '催费数据下载成功')
  await tap(dialog(page), '确定')
  await open(page, 'business/bcopy/levyFeesInformation')
  await expect(page.getByText(/上传催费任务/)).toBeHidden()
  expect(await servers.received('fee/reminderFeeUpload')).toHaveLength(1)
})
