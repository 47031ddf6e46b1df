import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import {
  customer,
  dialog,
  fillLogin,
  goOffline,
  isKept,
  key,
  openFromWorkbench,
  photograph,
  reading,
  row,
  screen,
  tap,
} from '../steps'

test.use({ serviceWorkers: 'allow' })

const home = (page: Page) => page.getByRole('heading', { name: '服务入口' })
const books = '青石巷片区二册'
const GO_ON = '暂不登录，以陈立国的身份继续'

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
  const account = page.getByPlaceholder('账号')
  await expect(account).toHaveValue('1001')
  await page.keyboard.type('1002') // the cursor is there already
  await expect(account).toHaveValue('1002')
  await account.fill('1001')
  await account.blur()
  await account.tap()
  await page.keyboard.type('1002')
  await expect(account).toHaveValue('1002')
  await fillLogin(page, { account: '1002' })
  await expect(home(page)).toBeVisible()
  await forward()
  await forward()
  await expect(home(page)).toBeVisible()
})

test('who hits 退出登录 without a network is asked first: he would not get in again', async ({
  page,
}) => {
  await openApp(page)
  await tap(page, '我的')
  await goOffline(page)
  await tap(page, '退出登录')
  await tap(dialog(page, '是否退出登录'), '取消')
  await tap(page, '首页')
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
  const usual = page.viewportSize()!
  await page.setViewportSize({ width: 320, height: 640 })
  for (const way of ['登录', GO_ON]) await expect(key(page, way)).toBeInViewport({ ratio: 1 })
  await page.setViewportSize(usual)
  await page.context().setOffline(true)
  await tap(page, GO_ON)
  await readsOn()
  await page.goto('/')
  await readsOn()

  // Only what needs a server asks for the login.
  await page.context().setOffline(false)
  await page.goto('/')
  await tap(page, GO_ON)
  await readsOn()
  await page.goto('/#/pages/data/dataExtract')
  await expect(page.getByText('登录已过期，请重新登录')).toBeVisible()
  await fillLogin(page)
  await readsOn()
})

test('nothing but his own wish leads him to the login, also where the phone ends the app', async ({
  page,
  servers,
}) => {
  await openApp(page, books)
  await isKept(page)
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await servers.fail('menus/mobile/workbench', { expired: true })
  await tap(page, '工作台')
  await tap(page, GO_ON)
  await expect(home(page)).toBeVisible()

  const runOut = { errorCode: 401, errorType: 'gateway.jwt_token_valid_fail-1' }
  await page.route('**/business/**', (route) => route.fulfill({ status: 401, json: runOut }))
  await page.goto('/#/pages/data/meterDetail/index?clientId=0102003311&sheetNo=010204')
  await photograph(page, () => tap(reading(page), '拍照'))
  await expect(page.getByText('图片保存成功')).toBeVisible()
  for (const digit of '1640') await tap(reading(page), digit)
  await reading(page).getByRole('radio', { name: '现场抄见' }).tap()
  await tap(reading(page), '上传')
  const saved = () => sql(page, 'select thisTO, isupload from tb_task where finished = 1')
  await expect.poll(saved).toEqual([['1640', 0]])
  await page.reload()
  await expect(reading(page)).toContainText('0102003311')

  // Somebody else may have the phone by now.
  await page.goto('/demo/health')
  await page.goto('/')
  await expect(page.getByRole('button', { name: GO_ON })).toBeVisible()
})

test('who starts the app without a login and a network hears that nobody is signed in', async ({
  page,
}) => {
  await openApp(page)
  await isKept(page)
  await tap(page, '我的')
  await tap(page, '退出登录')
  await page.getByPlaceholder('账号').waitFor()
  await page.context().setOffline(true)
  await page.goto('/')
  await tap(page, '尚未登录 登录')
  await expect(page.getByPlaceholder('账号')).toBeVisible()
})
