import type { Page } from '@playwright/test'
import { createServer } from 'vite'
import { expect, test as base } from './fixtures'

/** The app as it is developed: its modules can be called to put a task on the phone. */
const test = base.extend<object, { address: string }>({
  address: [
    // eslint-disable-next-line no-empty-pattern -- the test runner wants to see a pattern here
    async ({}, use, { workerIndex }) => {
      const server = await createServer({
        mode: 'test',
        server: { port: 0, strictPort: false, hmr: false, watch: null },
        cacheDir: `.cache/vite-photos-${workerIndex}`,
        logLevel: 'warn',
      })
      await server.listen()
      await use(server.resolvedUrls!.local[0])
      await server.close()
    },
    { scope: 'worker', timeout: 60_000 },
  ],
})

const clientId = '3100456'

const sql = (page: Page, statement: string) =>
  page.evaluate(async (text) => {
    const module = '/src/common/sqllite_utils/sqlutil.ts'
    const { updateSql, selectSql } = await import(module)
    return text.startsWith('select') ? selectSql(text) : updateSql(text)
  }, statement)

const signedInAs = (page: Page, userno: string) =>
  page.evaluate(async (value) => {
    const module = '/src/platform/storage.ts'
    const { storage } = await import(module)
    storage.set('userno', value)
  }, userno)

/** A picture of one colour, as a camera would hand it over. */
const picture = (page: Page) =>
  page.evaluate(async () => {
    const canvas = new OffscreenCanvas(600, 800)
    canvas.getContext('2d')!.fillRect(0, 0, 600, 800)
    const file = await canvas.convertToBlob({ type: 'image/jpeg' })
    return Array.from(new Uint8Array(await file.arrayBuffer()))
  })

test('a photo outlives a restart and a refused upload, and counts as sent only once the server has it', async ({
  page,
  servers,
}) => {
  await page.goto('/#/pages/data/photoView?clientId=3100456&phType=bwtp', { timeout: 60_000 })
  await expect(page.getByRole('heading', { name: '图片查看' })).toBeVisible({ timeout: 30_000 })
  await signedInAs(page, '1001')
  await sql(
    page,
    `insert into tb_task (clientId, finished, isupload, basicpicno) values ('${clientId}', 1, 0, 'old.jpg')`,
  )
  await page.reload()

  await page.getByRole('button', { name: '拍照' }).click()
  const camera = page.waitForEvent('filechooser')
  await page.getByText('拍摄', { exact: true }).click()
  const buffer = Buffer.from(await picture(page))
  await (await camera).setFiles({ name: 'image.jpg', mimeType: 'image/jpeg', buffer })
  await expect(page.getByText('未上传')).toBeVisible()

  await page.reload()
  const photo = page.locator('.photo img')
  await expect(photo).toBeVisible()
  expect(await photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(600)

  const sendAll = async () => {
    await page.getByRole('button', { name: '菜单' }).click()
    await page.getByRole('button', { name: '一键上传' }).click()
  }
  await servers.fail('file/upload', { status: 500 })
  const refused = page.waitForResponse((response) => response.status() === 500)
  await sendAll()
  await refused
  await expect(page.getByRole('button', { name: '一键上传' })).toBeHidden()
  await expect(page.getByText('未上传')).toBeVisible()

  await sendAll()
  await expect(page.getByText('已上传')).toBeVisible()
  const [{ iname }] = (await sql(page, 'select iname from pht_record')) as { iname: string }[]
  expect(await sql(page, 'select basicpicno from tb_task')).toEqual([
    { basicpicno: `old.jpg,${iname}` },
  ])
  const received = (await servers.received('file/upload')) as { body: { filename: string } }[]
  expect(received.map(({ body }) => body.filename)).toEqual([iname])
})
