import type { Page } from '@playwright/test'
import { expect, test, type Servers } from '../fixtures'
import { sql } from '../phoneDatabase'
import { dialog, takePhone, tap } from '../steps'

const roads = [
  { name: 'at the platform', edition: '/', share: false },
  {
    name: 'at the business server before it',
    edition: '/?off=unifyPlat&on=unifyPlatGoInterface',
    share: true,
  },
  { name: 'at the business server alone', edition: '/?off=unifyPlat', share: false },
]

/** Two readers, each with a book of his own. */
const books = { 1001: '青石巷水厂宿舍', 1002: '城北工业园一册' }
type Reader = keyof typeof books

async function download(page: Page, edition: string, reader: Reader) {
  await page.goto(`${edition}#/pages/data/dataExtract`)
  await page.getByRole('button', { name: '展开' }).tap()
  await page.getByRole('checkbox', { name: books[reader] }).click()
  await tap(page, '下载')
  const question = dialog(page, '是否下载数据')
  await expect(question).toContainText(books[reader])
  await tap(question, '确定')
}

/** Reads the next customer of the reader's own book. */
const read = (page: Page, reader: Reader) =>
  sql(
    page,
    `update tb_task set finished = 1, thisTO = preTo + 7, byyl = 7, checkManner = '01',
      thisCopyDate = '2026-07-01 08:00:00' where rowid = (
      select rowid from tb_task where sheetName = ? and finished = 0 order by copyNo limit 1)`,
    books[reader],
  )

async function upload(page: Page, edition: string, says = '上传成功') {
  await page.goto(`${edition}#/pages/data/dataUpload`)
  await tap(page, '上传抄表')
  // The same word about the upload before may still stand there.
  await expect(page.getByText(says)).toHaveCount(0)
  await tap(dialog(page, '是否上传已抄表数据'), '确定')
  await expect(page.getByText(says)).toBeVisible()
}

/** Who sent which readings, in the order in which the server took them. */
async function taken(servers: Servers) {
  const packets: { body: { userNo: string; param: object[] } }[] =
    await servers.received('hv/uploadCopyData')
  return packets.map(({ body }) => `${body.userNo}: ${body.param.length}`)
}

for (const { name, edition, share } of roads)
  test(`two readers share a phone for a day, signed in ${name}`, async ({ page, servers }) => {
    test.slow()
    await takePhone(page, 1001, edition)
    await download(page, edition, 1001)
    await expect(page.getByText('数据下载完成')).toBeVisible()
    await read(page, 1001)

    await takePhone(page, 1002, edition)
    if (!share) {
      await download(page, edition, 1002)
      await expect(page.getByText('有已抄表未上传的抄表数据不能下载')).toBeVisible()
      await upload(page, edition, '有数据须由工号1001本人登录后上传')
    }
    await download(page, edition, 1002)
    await expect(page.getByText('数据下载完成')).toBeVisible()
    await read(page, 1002)
    await read(page, 1002)

    await takePhone(page, 1001, edition)
    await upload(page, edition)
    await expect.poll(() => taken(servers)).toEqual(['1001: 1'])
    await download(page, edition, 1001)
    await expect(page.getByText('数据下载完成')).toBeVisible()
    await read(page, 1001)
    await upload(page, edition)
    await expect.poll(() => taken(servers)).toEqual(['1001: 1', '1001: 1'])

    await takePhone(page, 1002, edition)
    await upload(page, edition)
    await expect.poll(() => taken(servers)).toEqual(['1001: 1', '1001: 1', '1002: 2'])
    const waiting = `select count(*) from tb_task where finished = 1 and isupload = 0`
    await expect.poll(() => sql(page, waiting)).toEqual([[0]])
  })
