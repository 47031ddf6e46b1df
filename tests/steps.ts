import type { Page } from '@playwright/test'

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

/** Opens a feature by its entry on the workbench, where the stand-in platform offers every page. */
export async function openFromWorkbench(page: Page, menuName: string) {
  await page.getByRole('button', { name: '工作台' }).click()
  await page.getByRole('heading', { name: '外部应用' }).waitFor()
  await page.getByRole('button', { name: menuName, exact: true }).click()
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
export async function downloadBooks(page: Page, ...names: string[]) {
  await page.goto('/#/pages/data/dataExtract')
  await page.getByRole('button', { name: '展开' }).click()
  for (const name of names) await page.getByRole('checkbox', { name }).click()
  await page.getByRole('button', { name: '下载', exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByText('数据下载完成').waitFor()
  await page.getByRole('button', { name: '下载', exact: true, disabled: false }).waitFor()
}
