import { expect, type Locator, type Page } from '@playwright/test'
import { sql } from './phoneDatabase'

/**
 * The page with this title, once it is on top. Those below it stay in the document: a button that was found on one of
 * them just before it was covered would be waited for to the end.
 */
export const screen = (page: Page, title: string) =>
  page
    .locator('.page:not([hidden])')
    .filter({ has: page.getByRole('heading', { level: 1, name: title, exact: true }) })

/** Taps the button with this name on the whole screen or only within `where`, but not in a dialog on its way out. */
export const tap = (where: Page | Locator, button: string) => key(where, button).tap()
/** Both taps of somebody in a hurry. */
export const tapTwice = (where: Page | Locator, button: string) => key(where, button).dblclick()
export const key = (where: Page | Locator, button: string) =>
  where
    .getByRole('button', { name: button, exact: true })
    .and(where.locator(':not([class*=leave-active] *)'))

/** A list's tab, by its caption and the number behind it. */
export const tab = (page: Page, caption: string) =>
  page.locator('.page:not([hidden])').getByRole('tab', { name: caption, exact: true })

/** The first row with this text on the list that is turned to. */
export const row = (page: Page, text: string | RegExp = '') => rows(page, text).first()
export const rows = (page: Page, text: string | RegExp = '') =>
  page
    .locator('.page:not([hidden]) :is(.row-card, .summary-card):not([inert] *)')
    .filter({ hasText: text })

/** The question or sheet with this text, unless it is on its way out. */
export const dialog = (page: Page, text = '') =>
  page.locator('[role=dialog]:not([class*=leave-active])').filter({ visible: true, hasText: text })

/** The customer whose meter is being read. */
export const reading = (page: Page) => page.locator('.page:not([hidden]) .reading-page')

/** Turns to another customer, and waits until he stands there: figures that are read earlier are the former's. */
export async function turn(page: Page, arrow: '下一户' | '上一户' = '下一户') {
  const account = async () => /\d{10}/.exec(await reading(page).innerText())?.[0]
  const former = await account()
  await tap(reading(page), arrow)
  await expect.poll(account).not.toBe(former)
}

/** Fills in the login form, with the sample account unless told otherwise, and sends it. */
export async function fillLogin(
  page: Page,
  { account = '1001', password = '123456', code = '8888' } = {},
) {
  await page.getByPlaceholder('账号').fill(account)
  await page.getByPlaceholder('密码').fill(password)
  await page.getByPlaceholder('请输入验证码').fill(code)
  await page.getByRole('button', { name: '登录', exact: true }).click()
}

/** Opens the app and signs the sample account in; the home tab is on the screen afterwards. */
export async function signIn(page: Page) {
  await page.goto('/#/pages/user/login')
  await fillLogin(page)
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
}

/** A reader signs in on a phone that somebody else may have used. */
export async function takePhone(page: Page, account: number, edition = '/') {
  await page.goto(`${edition}#/pages/user/login`)
  await fillLogin(page, { account: `${account}` })
  const home = page.getByRole('heading', { name: '服务入口' })
  const question = dialog(page, '切换工号')
  await expect(home.or(question)).toBeVisible()
  if (await question.isVisible()) await tap(question, '确定')
  await expect(home).toBeVisible()
}

/** Opens a feature by its entry on the workbench, where the stand-in platform offers every page. */
export async function openFromWorkbench(page: Page, menuName: string) {
  await page.getByRole('button', { name: '工作台' }).click()
  await page.getByRole('heading', { name: '外部应用' }).waitFor()
  await page.getByRole('button', { name: menuName, exact: true }).click()
}

/** All of the user's to-dos come onto the phone, with what they hold. */
export async function toDosArrive(page: Page, count: number) {
  await expect(tab(page, `待办(${count})`)).toBeVisible({ timeout: 60_000 })
  const whole = async () => Number(await sql(page, 'select count(paramdata) from tb_sys_data'))
  await expect.poll(whole, { timeout: 150_000 }).toBeGreaterThanOrEqual(count)
  await expect(page.getByText('正在下载待办')).toBeHidden()
  await expect(page.getByText('未下载')).toHaveCount(0)
}

/** Brings the dictionary onto the phone. */
export async function downloadCodes(page: Page) {
  await page.goto('/#/pages/data/downloadDictornary')
  await page.getByRole('button', { name: '数据字典下载' }).click()
  await page.getByText('数据字典下载成功').waitFor()
}

/** The customer at this place of the book, on the list that is turned to. */
export const customer = (page: Page, number: number) =>
  page
    .locator('.van-swipe-item:not([inert])')
    .getByRole('button', { name: new RegExp(`^${number} `) })

/** The app lies on the phone. Only journeys that allow service workers keep it there. */
export const isKept = (page: Page) =>
  // Where the line breaks, the app waits for half a minute before it goes on.
  page.waitForFunction(() => navigator.serviceWorker.controller, undefined, { timeout: 90_000 })

/** The network goes, once the app needs none. */
export async function goOffline(page: Page) {
  await isKept(page)
  await page.context().setOffline(true)
}

/** Does what opens the camera, and takes a picture with it. */
export async function photograph(page: Page, openCamera: () => Promise<void>) {
  const camera = page.waitForEvent('filechooser')
  await openCamera()
  const buffer = await page.screenshot({ type: 'jpeg' })
  await (await camera).setFiles({ name: 'image.jpg', mimeType: 'image/jpeg', buffer })
}

/** Adds a picture of the meter's place on a customer's photo page. */
export const photographPlace = (page: Page) =>
  photograph(page, async () => {
    await page.getByRole('button', { name: '拍照' }).click()
    await page.getByText('拍摄', { exact: true }).click()
  })

/** Brings meter books onto the phone, by their names. */
export async function startDownload(page: Page, ...names: string[]) {
  await page.goto('/#/pages/data/dataExtract')
  await page.getByRole('button', { name: '展开' }).click()
  for (const name of names) await page.getByRole('checkbox', { name }).click()
  await page.getByRole('button', { name: '下载', exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
}

export async function downloadBooks(page: Page, ...names: string[]) {
  await startDownload(page, ...names)
  await page.getByText('数据下载完成').waitFor()
  await page.getByRole('button', { name: '下载', exact: true, disabled: false }).waitFor()
}

/** What a reader sees in the field of a reading: a figure that was there before stands behind it until he types. */
export const figureIn = (field: Locator) =>
  field.evaluate((input: HTMLInputElement) => input.value || input.placeholder)
