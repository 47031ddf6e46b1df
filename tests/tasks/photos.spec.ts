import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { dialog, photographPlace, screen, tap } from '../steps'

/** Puts a customer on the phone who was read, with an earlier photo, and adds one of the meter's place. */
async function takePhoto(page: Page) {
  // Most iPhones write files in a worker only.
  await page.evaluate(() =>
    Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable'),
  )
  const clientId = '3100456'
  await sql(
    page,
    `insert into tb_task (clientId, finished, isupload, basicpicno) values (?, 1, 0, 'old.jpg')`,
    clientId,
  )
  await page.goto(`/#/pages/data/photoView?clientId=${clientId}&phType=bwtp`)
  await photographPlace(page)
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()
}

async function sendAll(page: Page) {
  await page.getByRole('button', { name: '菜单' }).click()
  await page.getByRole('button', { name: '一键上传' }).click()
}

test('a photo outlives a restart and a refused upload, and counts as sent only once the server has it', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await takePhoto(page)

  await page.reload()
  const photo = page.locator('.photo img')
  await expect(photo).toBeVisible()
  const width = await photo.evaluate((image: HTMLImageElement) => image.naturalWidth)
  expect(width).toBe(page.viewportSize()!.width)

  await servers.fail('file/upload', { status: 500 })
  const refused = page.waitForResponse((response) => response.status() === 500)
  await sendAll(page)
  await refused
  await expect(page.getByText('图片上传中')).toBeHidden()
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()

  await sendAll(page)
  await expect(page.getByText('已上传')).toBeVisible()
  const [[name]] = await sql(page, 'select iname from pht_record')
  expect(await sql(page, 'select basicpicno from tb_task')).toEqual([[`old.jpg,${name}`]])
  const received = (await servers.received('file/upload')) as { body: { filename: string } }[]
  expect(received.map(({ body }) => body.filename)).toEqual([name])
})

test('a full phone says so, and makes room for the next photo there and then', async ({
  page,
  context,
}) => {
  await openApp(page)
  await takePhoto(page)
  await sendAll(page)
  await expect(page.getByText('已上传')).toBeVisible()
  const { usage } = await page.evaluate(() => navigator.storage.estimate())
  const quota = { origin: new URL(page.url()).origin, quotaSize: usage! + 1000 }
  await (await context.newCDPSession(page)).send('Storage.overrideQuotaForOrigin', quota)

  await photographPlace(page)
  await tap(dialog(page, '手机存储空间不足'), '删除本地缓存照片')
  await expect(page.getByText('删除成功')).toBeVisible()
  await photographPlace(page)
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()
})

test('the photos of all customers are searched and sent together', async ({ page, servers }) => {
  await openApp(page)
  await takePhoto(page)

  const columns = 'ipath, isupload, clientId, type, imgtype, userno'
  await sql(
    page,
    `insert into pht_record (iname, ${columns}) with recursive more(n) as (
      select 1 union select n + 1 from more where n < 64)
      select n || '.jpg', ${columns} from more, pht_record`,
  )

  await page.goto('/#/pages/business/accessory')
  await expect(page.getByRole('radio', { name: '未上传： 65' })).toBeChecked()
  const shown = screen(page, '附件管理').locator('.photo')
  await expect(shown).toHaveCount(60)
  const find = async (kind: string, text: string) => {
    const field = page.getByRole('button', { name: /^(户号|表册号)$/ })
    if ((await field.textContent())?.trim() !== kind) {
      await field.click()
      await tap(page, kind)
    }
    await page.getByPlaceholder('请输入信息').fill(text)
    await tap(page, '查询')
  }
  await find('表册号', '010218')
  await expect(page.getByText('暂未找到查询数据')).toBeVisible()
  await expect(shown).toHaveCount(0)
  await tap(page, '上传')
  await expect(page.getByText('图片已上传')).toBeVisible()
  expect(await servers.received('file/upload')).toEqual([])

  // All that was found is sent, on the screen or not.
  await find('户号', '3100456')
  await expect(shown).toHaveCount(60)
  await tap(page, '上传')
  await expect(page.getByRole('radio', { name: '已上传： 65' })).toBeVisible({ timeout: 30_000 })
  expect(await servers.received('file/upload')).toHaveLength(65)
})
