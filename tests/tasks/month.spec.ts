import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { customer, dialog, downloadBooks, photograph, screen, tap } from '../steps'

const BOOK = '河东新村' // 400 customers

async function expectOnBook(page: Page, ...counts: string[]) {
  await page.goto('/#/pages/data/copyMeterInformation')
  const book = page.getByRole('button', { name: BOOK })
  for (const count of counts) await expect(book).toContainText(count)
  return book
}

async function uploadReadings(page: Page, question: string) {
  await page.goto('/#/pages/data/dataUpload')
  await tap(page, '上传抄表')
  for (const text of ['是否上传已抄表数据', question]) {
    await tap(dialog(page, text), '确定')
  }
}

test('from one reading period into the next nothing stays behind', async ({ page, servers }) => {
  test.slow()
  await openApp(page, BOOK, '青石巷水厂宿舍', '青石巷片区二册')

  const book = await expectOnBook(page, '未抄表总户数:400')
  await book.click()
  await page.getByRole('button', { name: '请选择查询条件' }).click()
  await page.getByPlaceholder('请输入顺序号').fill('4')
  await tap(page, '搜索')
  await customer(page, 4).click()
  await expect(screen(page, '抄表详情')).toBeVisible()

  // The server takes no photos today.
  await servers.fail('file/upload', { status: 500 })
  const refused = page.waitForResponse((response) => response.status() === 500)
  await photograph(page, () => tap(page, '拍照'))
  await refused

  // The fifth is the main meter of the fourth: its reading has to wait for the other one.
  await sql(
    page,
    `update tb_task set finished = 1, isupload = 0, thisTO = preTo + 18, byyl = 18, checkManner = '01',
      thisCopyDate = '2026-07-01 08:00:00' where sheetNo = '010218' and copyNo in (4, 5)`,
  )
  await expectOnBook(page, '未抄表总户数:398', '已抄未传户数：2')
  await uploadReadings(page, '检测到有照片未上传完')
  await dialog(page, '总表户号未上传').getByRole('button').click()
  await expectOnBook(page, '已抄用户数：2', '已抄未传户数：1')
  await uploadReadings(page, '检测到有照片未上传完')
  await expect(page.getByText(/^上传成功\s还有1张照片未上传/)).toBeVisible()
  await expectOnBook(page, '已抄用户数：2', '已抄未传户数：0')

  await page.request.post('/demo/period')
  await downloadBooks(page, BOOK)
  expect(await sql(page, 'select count(*), sum(finished) from tb_task')).toEqual([[400, 0]])
  const [[name]] = await sql(page, `select iname from pht_record where isupload = '0'`)

  await page.goto('/#/pages/data/dataUpload')
  await tap(page, '图片上传')
  await expect(page.getByText('图片已上传完毕')).toBeVisible()
  const photos = (await servers.received('file/upload')) as { body: { filename: string } }[]
  expect(photos.map(({ body }) => body.filename)).toEqual([name])
})
