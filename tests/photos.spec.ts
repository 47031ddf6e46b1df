import { expect, test } from './fixtures'
import { sql } from './phoneDatabase'
import { photographPlace, signIn } from './steps'

const CUSTOMER = '3100456'

test('a photo outlives a restart and a refused upload, and counts as sent only once the server has it', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await sql(
    page,
    `insert into tb_task (clientId, finished, isupload, basicpicno) values (?, 1, 0, 'old.jpg')`,
    CUSTOMER,
  )
  await page.goto(`/#/pages/data/photoView?clientId=${CUSTOMER}&phType=bwtp`)
  await photographPlace(page)
  await expect(page.getByText('未上传')).toBeVisible()

  await page.reload()
  const photo = page.locator('.photo img')
  await expect(photo).toBeVisible()
  const width = await photo.evaluate((image: HTMLImageElement) => image.naturalWidth)
  expect(width).toBe(page.viewportSize()!.width)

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
  const [[name]] = await sql(page, 'select iname from pht_record')
  expect(await sql(page, 'select basicpicno from tb_task')).toEqual([[`old.jpg,${name}`]])
  const received = (await servers.received('file/upload')) as { body: { filename: string } }[]
  expect(received.map(({ body }) => body.filename)).toEqual([name])
})
