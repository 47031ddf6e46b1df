import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { dialog, downloadCodes, key, screen, signIn, tap } from '../steps'

const downloaded = (page: Page) => screen(page, '数据下载').getByText('已下载表册：').locator('..')

async function download(page: Page) {
  await tap(page, '下载')
  await page.getByRole('button', { name: '确定' }).click()
}

test('dictionaries and chosen books come onto the phone, and unsent work keeps them there', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await downloadCodes(page)
  await expect(page.getByText('水费信息下载完成')).toBeVisible()

  await page.goto('/#/pages/data/dataExtract')
  await page.getByRole('button', { name: '展开' }).click()
  for (const book of ['河东新村', '青石巷水厂宿舍', '青石巷片区二册'])
    await page.getByRole('checkbox', { name: book }).click()

  const tasks = '**/copy/getCopyData'
  await page.route(tasks, (route) =>
    route.request().postData()?.includes('010204') ? route.abort() : route.continue(),
  )
  await download(page)
  await expect(page.getByText('网络异常，请检查网络后重试')).toBeVisible()
  await page.unroute(tasks)
  await expect(downloaded(page)).toHaveText('已下载表册：青石巷水厂宿舍')

  await download(page)
  await expect(downloaded(page)).toHaveText('已下载表册：青石巷水厂宿舍，青石巷片区二册，河东新村')
  const asked = await servers.received('copy/getCopyData')
  expect(asked.map(({ body }: { body: { sheetNo: string } }) => body.sheetNo)).toEqual([
    '@010201@',
    '@010201@',
    '@010204@',
    '@010218@',
  ])

  const count = 'select count(*) from tb_task'
  expect(await sql(page, count)).toEqual([[5 + 60 + 400]])
  await sql(
    page,
    `update tb_task set finished = 1 where clientId = (select min(clientId) from tb_task)`,
  )
  await download(page)
  await expect(page.getByText('有已抄表未上传的抄表数据不能下载')).toBeVisible()
  expect(await sql(page, `${count} where finished = 1`)).toEqual([[1]])
  expect(await servers.received('copy/getCopyData')).toHaveLength(asked.length)

  await page.goto('/#/pages/user/setting')
  await page.getByRole('heading', { name: '系统参数设置' }).waitFor()
  await page.goto('/#/pages/data/dataExtract')
  await expect(downloaded(page)).toHaveText('已下载表册：青石巷水厂宿舍，青石巷片区二册，河东新村')
})

test('a reader without a dictionary hears that it is missing, and the next books bring it along', async ({
  page,
}) => {
  const dictionary = () =>
    page.evaluate(() => localStorage.getItem('velmora.misDictionary')?.includes('waterstatus'))
  let isBroken = true
  await page.route(/getDataDictionary/, (route) =>
    isBroken ? route.fulfill({ json: { code: 500 } }) : route.continue(),
  )
  await signIn(page)
  await page.goto('/#/pages/data/dataExtract')
  await download(page)
  await tap(dialog(page, '没有它无法填写'), '确定')
  expect(await dictionary()).toBeFalsy()

  isBroken = false
  await download(page)
  await expect.poll(dictionary).toBe(true)
})

test('a download goes on when its page is left, and is not begun twice', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await page.goto('/#/pages/data/dataExtract')
  await expect(page.getByText('全部7册')).toBeVisible()
  await servers.fail('copy/getCopyData', { delay: 0 }, { delay: 2000 })
  await download(page)
  await expect(page.getByText('010203 · 2/7')).toBeVisible()

  await page.goBack()
  await page.goto('/#/pages/data/dataExtract')
  await expect(page.getByText('010203 · 2/7')).toBeVisible()
  await expect(key(page, '下载')).toBeDisabled()

  await expect(page.getByText('010218数据下载完成')).toBeVisible()
  expect(await servers.received('copy/getCopyData')).toHaveLength(7)
})
