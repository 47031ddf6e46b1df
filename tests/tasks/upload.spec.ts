import type { Page, Route } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import {
  dialog,
  downloadBooks,
  key,
  openFromWorkbench,
  photograph,
  photographPlace,
  reading,
  tap,
} from '../steps'

const upload = (page: Page) => key(page, '上传抄表')

/** The numbers beside the page's lines, in their order. */
async function expectCounts(page: Page, counts: Record<string, number>) {
  for (const [label, count] of Object.entries(counts)) {
    const line = page.locator('dl > div').filter({ hasText: `${label}：` })
    await expect(line.getByRole('definition')).toHaveText(String(count))
  }
}

/** Reads the fourth customer, a sub-meter, and the fifth: the main meter, which has to wait for it. */
async function readTwo(page: Page) {
  const customers = (await sql(page, 'select clientId from tb_task order by copyNo')).flat()
  const [sub, main] = customers.slice(3, 5) as string[]
  await sql(
    page,
    `update tb_task set finished = 1, isupload = 0, thisTO = preTo + 7, checkManner = '01',
      thisCopyDate = '2026-07-01 08:00:00' where clientId in (?, ?)`,
    sub,
    main,
  )
  return { sub, main }
}

const agree = (page: Page, text: string) => tap(dialog(page, text), '确定')

async function sendReadings(page: Page) {
  await upload(page).click()
  await agree(page, '是否上传已抄表数据')
}

test.beforeEach(async ({ page }) => {
  await openApp(page, '青石巷水厂宿舍')
})

test('a refused reading stays, is named, and goes out with the next upload', async ({
  page,
  servers,
}) => {
  const { main } = await readTwo(page)
  await page.goto('/')
  await openFromWorkbench(page, '抄表上传')
  await expectCounts(page, {
    已抄表数据: 2,
    未抄表数据: 3,
    已抄表已上传数据: 0,
    已抄表未上传数据: 2,
  })

  await sendReadings(page)
  await agree(page, `总表户号未上传,户号:'${main}'`)
  const left = page.getByRole('listitem').filter({ hasText: main })
  await expect(left).toContainText('上传失败')
  await left.getByRole('button', { name: '修改' }).click()
  await expect(page).toHaveURL(new RegExp(`meterDetail/index.*${main}`))
  await page.goBack()
  await expectCounts(page, { 已抄表已上传数据: 1, 已抄表未上传数据: 1 })

  await sendReadings(page)
  await expect(page.getByText('上传成功', { exact: true })).toBeVisible()
  await expectCounts(page, { 已抄表数据: 2, 已抄表已上传数据: 2, 已抄表未上传数据: 0 })
  await expect(left).toBeHidden()
  expect(await servers.received('hv/uploadCopyData')).toHaveLength(2)
})

test('nothing counts as sent that the server has not taken as it is now', async ({
  page,
  servers,
}) => {
  const { sub } = await readTwo(page)
  await page.goto('/#/pages/data/dataUpload')

  const endpoint = '**/hv/uploadCopyData'
  const loseReply = async (route: Route) => {
    await route.fetch()
    await route.abort()
  }
  await page.route(endpoint, loseReply, { times: 1 })
  await sendReadings(page)
  await expect(page.getByText('网络异常，请检查网络后重试')).toBeVisible()
  await expectCounts(page, { 已抄表已上传数据: 0, 已抄表未上传数据: 2 })

  await servers.fail('hv/uploadCopyData', { delay: 1500 })
  const sent = page.waitForRequest(endpoint)
  await sendReadings(page)
  await sent
  await expect(upload(page)).toBeDisabled()
  await sql(page, `update tb_task set thisTO = thisTO + 1 where clientId = ?`, sub)
  await expect(upload(page)).toBeEnabled()
  // What was changed on its way follows at once.
  await expectCounts(page, { 已抄表已上传数据: 2, 已抄表未上传数据: 0 })
  const packets = (await servers.received('hv/uploadCopyData')) as { body: { param: object[] } }[]
  expect(packets.map(({ body }) => body.param.length)).toEqual([2, 2, 1])
})

test('a photo that the server refuses waits for the next upload', async ({ page, servers }) => {
  const { sub } = await readTwo(page)
  await page.goto(`/#/pages/data/photoView?clientId=${sub}&phType=bwtp`)
  await photographPlace(page)
  await page.getByText('未上传', { exact: true }).waitFor()

  await page.goto('/#/pages/data/dataUpload')
  await expectCounts(page, { 未上传照片数量: 1, 已上传照片: 0 })
  const photos = page.getByRole('button', { name: '图片上传' })
  await servers.fail('file/upload', { status: 500 })
  await photos.click()
  const refusal = dialog(page, '1张图片未上传成功')
  await expect(refusal).toContainText(`户号：${sub}`)
  await refusal.getByRole('button', { name: '确定' }).click()
  await expectCounts(page, { 未上传照片数量: 1, 已上传照片: 0 })

  await photos.click()
  await expect(page.getByText('图片已上传完毕')).toBeVisible()
  await expectCounts(page, { 未上传照片数量: 0, 已上传照片: 1 })
})

test('a photo that a reading needs is given up only once there is another', async ({
  page,
  servers,
}) => {
  const { sub } = await readTwo(page)
  const no = { code: 500, msg: '照片不清楚' }
  await servers.fail('file/upload', no)
  const address = `/#/pages/data/meterDetail/index?clientId=${sub}&sheetNo=010201`
  await page.goto(address)
  const answered = page.waitForResponse('**/file/upload')
  await photograph(page, () => tap(reading(page), '拍照'))
  await expect(key(reading(page), '照片1')).toBeVisible()
  await answered

  await page.goto('/#/pages/data/dataUpload')
  const refused = page.getByRole('listitem').filter({ hasText: '照片不清楚' })
  await expect(key(refused, '放弃')).toBeHidden()
  await tap(refused, '补拍')
  await photograph(page, () => tap(reading(page), '拍照'))
  await expect(key(reading(page), '照片2')).toBeVisible()
  await page.goBack()
  await tap(refused, '放弃')
  await tap(dialog(page, '将从手机上删除'), '放弃')
  await expect(refused).toBeHidden()

  await sendReadings(page)
  await expect.poll(() => servers.received('hv/uploadCopyData')).toHaveLength(1)
  const [{ body }] = await servers.received('hv/uploadCopyData')
  const [[taken]] = await sql(page, 'select iname from pht_record')
  expect(body.param).toContainEqual(expect.objectContaining({ clientId: sub, photoFile: taken }))
})

test('what is refused for good holds up neither the rest nor the next download', async ({
  page,
  servers,
}) => {
  await downloadBooks(page, '青石巷片区二册')
  // The fifth has to wait for the fourth, and nobody knows the water state of the sixth: a packet with him is refused.
  await sql(
    page,
    `update tb_task set finished = 1, isupload = 0, thisTO = preTo + 7, checkManner = '01',
      waterState = case copyNo when 6 then '99' else waterState end, thisCopyDate = '2026-07-01 08:00:00'
      where sheetNo = '010204' and (copyNo between 5 and 14)`,
  )
  const [[wrong]] = await sql(page, `select clientId from tb_task where waterState = '99'`)
  await page.goto(`/#/pages/data/photoView?clientId=${wrong}&phType=bwtp`)
  await photographPlace(page)
  await page.getByText('未上传', { exact: true }).waitFor()
  const columns = 'ipath, isupload, clientId, type, imgtype, userno'
  await sql(
    page,
    `insert into pht_record (iname, ${columns}) with recursive more(n) as (
      select 1 union select n + 1 from more where n < 19)
      select n || '.jpg', ${columns} from more, pht_record`,
  )

  await page.goto('/#/pages/data/dataUpload')
  await expectCounts(page, { 已抄表未上传数据: 10, 未上传照片数量: 20 })
  const refusal = { code: 500, msg: '文件名不合法' }
  await servers.fail('file/upload', refusal, refusal)
  await page.getByRole('button', { name: '图片上传' }).click()
  await tap(dialog(page, '2张图片未上传成功'), '确定')
  await expectCounts(page, { 未上传照片数量: 2, 已上传照片: 18 })
  const photos = page.getByRole('listitem').filter({ hasText: '文件名不合法' })
  await tap(photos.first(), '放弃')
  await tap(dialog(page, '将从手机上删除'), '放弃')
  await expect(photos).toHaveCount(1)
  await expectCounts(page, { 未上传照片数量: 1 })

  await sendReadings(page)
  await agree(page, '检测到有照片未上传完')
  await tap(dialog(page, `${wrong}（用水状态 99 不存在）`), '确定')
  await expectCounts(page, { 已抄表已上传数据: 8, 已抄表未上传数据: 2 })
  await page.reload()
  const left = page.getByRole('listitem').filter({ hasText: '用水状态 99 不存在' })
  await expect(left).toContainText(String(wrong))

  await downloadBooks(page, '青石巷水厂宿舍')
  await page.goto('/#/pages/data/dataUpload')
  await tap(left, '放弃')
  await tap(dialog(page, '将不再上传'), '放弃')
  await expect(left).toBeHidden()
  await expectCounts(page, { 已抄表已上传数据: 8, 已抄表未上传数据: 1 })
})
