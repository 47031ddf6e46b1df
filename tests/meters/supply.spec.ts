import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { dialog, downloadCodes, key, openFromWorkbench, signIn, tap } from '../steps'

const inBook = async (page: Page, name: string) => {
  await tap(page, '户号')
  await tap(page, '表册号')
  await page.getByRole('button', { name }).click()
}
const rows = (page: Page) => page.getByRole('checkbox')
/** By the keyboard, which doesn't have to wait until the list has come to rest. */
const tick = (page: Page, clientId: string) =>
  rows(page).filter({ hasText: clientId }).press('Space')

test('water is stopped for five customers in arrears at once, and runs again', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await downloadCodes(page)
  await page.goBack()
  await openFromWorkbench(page, '停水')
  await inBook(page, '010203')
  await expect(rows(page).nth(4)).toBeAttached()
  const owing = (await rows(page).allTextContents())
    .slice(0, 5)
    .map((row) => /\d{10}/.exec(row)![0])
  for (const clientId of owing) await tick(page, clientId)
  await expect(page.getByText('已选 5')).toBeVisible()
  const stop = key(page, '停水')

  await servers.fail('copy/stopAfterUpload', { code: 500, msg: '系统繁忙' })
  await stop.click()
  await tap(dialog(page, '确定停水5户？'), '取消')
  await stop.click()
  await tap(dialog(page, '确定停水5户？'), '确定')
  await expect(page.getByText('系统繁忙')).toBeVisible()
  await expect(page.getByText('已选 5')).toBeVisible()
  await stop.click()
  await tap(dialog(page, '确定停水5户？'), '确定')
  await expect(page.getByText('操作成功')).toBeVisible()
  await expect(rows(page).first()).toContainText('已停水')
  await expect(page.getByText('已选 0')).toBeVisible()
  const [{ body }] = await servers.received('copy/stopAfterUpload')
  expect(body.param).toEqual(owing.map((clientId) => ({ clientId, syscode: 1, stopWay: '2' })))

  await page.goBack()
  await openFromWorkbench(page, '复水')
  await expect(page.getByText('操作成功')).toHaveCount(0) // the same word about the stop
  await inBook(page, '010203')
  await expect(rows(page).first()).toContainText(/复水倒计时:[78]秒/)
  for (const clientId of owing) await tick(page, clientId)
  await tap(page, '复水')
  await expect(page.getByText('操作成功')).toBeVisible()
  await expect(rows(page).filter({ hasText: owing[0] })).toHaveCount(0)
})

test('a remote meter tells its days, and why it does not', async ({ page, servers }) => {
  await signIn(page)
  await servers.fail('device/netmetercmd.action', { code: 200, msg: '设备离线' })
  await page.goto('/#/pages/business/bmeter/dayDataLog?clientid=0102003004')
  await expect(page.getByText('设备离线')).toBeVisible()
  await page.getByRole('button', { name: '刷新' }).click()
  await expect(page.getByText('日结底度').first()).toBeVisible()
})
