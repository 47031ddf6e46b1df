import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { customer, dialog, key, reading, screen, takePhone, tap, turn } from '../steps'

const BOOK = '青石巷片区二册'

/** Types a plausible reading for so many customers, and leaves each by the arrow. */
async function typeReadings(page: Page, count: number): Promise<string[]> {
  await page.goto('/#/pages/data/copyMeterList?sheetNo=010204')
  await customer(page, 11).click()
  const typed = []
  for (let n = 0; n < count; n++) {
    const before = /上期行至\s+(\d+)/.exec(await reading(page).innerText())![1]
    const figure = String(Number(before) + 9)
    for (const digit of figure) await key(reading(page), digit).tap()
    typed.push(figure)
    await turn(page)
  }
  return typed
}

test('readings that were typed and never saved are counted, named before they can be lost, and given up one by one', async ({
  page,
}) => {
  await openApp(page, BOOK)
  const [first] = await typeReadings(page, 3)

  const counted = page.getByText('未保存：抄表 3').filter({ visible: true })
  await page.goto('/')
  await expect(counted).toBeVisible()
  await tap(page, '我的')
  await expect(page.getByRole('button', { name: '退出登录' })).toBeVisible()
  await expect(counted).toBeVisible()
  await tap(page, '抄表上传')
  const cards = screen(page, '上传抄表').getByRole('listitem').filter({ hasText: '去保存' })
  await expect(cards).toHaveCount(3)
  await tap(cards.filter({ hasText: first }), '放弃')
  await tap(dialog(page, `${first}将被清除`), '放弃')
  await expect(cards).toHaveCount(2)

  await page.goto('/#/pages/data/dataExtract')
  await tap(screen(page, '数据下载'), '下载')
  const question = dialog(page, '如有新一期抄表任务，未保存的读数将被清除')
  await tap(question, '确定')
  await expect(page.getByText('数据下载完成').first()).toBeVisible()
  await page.goto('/#/pages/data/dataUpload')
  await expect(cards).toHaveCount(2)

  // Who chooses readings from a list is asked only because of them.
  await page.goto(`/?on=showTemplate#/pages/data/dataExtract`)
  await tap(screen(page, '数据下载'), '下载')
  await dialog(page, '下载列表').getByText('抄表数据下载').tap()
  await expect(question).toBeVisible()

  // The new month may come by a colleague's hand.
  await takePhone(page, 1002)
  await page.goto('/#/pages/data/dataExtract')
  await tap(screen(page, '数据下载'), '下载')
  await expect(question).toContainText('工号1001录入')
})
