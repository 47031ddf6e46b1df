import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { customer, fillLogin, isKept, openFromWorkbench, row, screen, tap } from '../steps'

test.use({ serviceWorkers: 'allow' })

const home = (page: Page) => page.getByRole('heading', { name: '服务入口' })
const books = '青石巷片区二册'

test('the forward key leads the next user to no customer of the one before', async ({ page }) => {
  await openApp(page, books)
  await openFromWorkbench(page, '表册信息')
  await row(page, books).tap()
  await expect(customer(page, 1)).toBeVisible()
  await page.goBack()
  await screen(page, '表册信息').waitFor()
  await page.goBack()
  await tap(page, '我的')
  await tap(page, '退出登录')

  const forward = async () => {
    await page.evaluate(() => history.forward())
    await page.waitForTimeout(500)
  }
  await forward()
  await fillLogin(page, { account: '1002' })
  await expect(home(page)).toBeVisible()
  await forward()
  await forward()
  await expect(home(page)).toBeVisible()
})

test('whose login runs out in the field reads on, also after a restart', async ({
  page,
  servers,
}) => {
  const readsOn = async () => {
    await expect(home(page)).toBeVisible()
    await expect(page.getByRole('heading', { name: '陈立国' })).toBeVisible()
    await tap(page, '表册信息')
    await row(page, books).tap()
    await expect(customer(page, 1)).toBeVisible()
  }
  await openApp(page, books)
  await isKept(page)
  await servers.fail('menus/mobile/workbench', { expired: true })
  await tap(page, '工作台')
  await expect(page.getByText('登录已过期，请重新登录')).toBeVisible()
  await page.context().setOffline(true)
  await tap(page, '暂不登录，继续使用')
  await readsOn()
  await page.goto('/')
  await readsOn()

  // Only what needs a server asks for the login.
  await page.context().setOffline(false)
  await page.goto('/')
  await tap(page, '暂不登录，继续使用')
  await readsOn()
  await page.goto('/#/pages/data/dataExtract')
  await expect(page.getByText('登录已过期，请重新登录')).toBeVisible()
  await fillLogin(page)
  await readsOn()
})
