import type { Page } from '@playwright/test'
import { fakePrinter } from '../fakePrinter'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { dialog, photograph, tap } from '../steps'

/** The 60 customers of a street; these are numbered 0102003301 and up. */
const BOOK = '010204'
const customer = (place: number) => `01020033${String(place).padStart(2, '0')}`

/** Opens the screen as a list does, in the app of this edition. */
async function open(page: Page, edition: string, clientId: string, selectType = 1) {
  const query = new URLSearchParams({ clientId, sheetNo: BOOK, selectType: String(selectType) })
  await page.goto(`/?edition=${edition}#/pages/data/copyMeterDetail?${query}`)
  await expect(page.getByText(clientId)).toBeVisible()
}

async function press(page: Page, ...keys: string[]) {
  for (const name of keys) await page.getByRole('button', { name, exact: true }).tap()
}
const stored = async (page: Page, clientId: string, columns: string) =>
  (await sql(page, `select ${columns} from tb_task where clientId = ?`, clientId))[0]

test.beforeEach(async ({ page }) => {
  await openApp(page, '青石巷片区二册')
})

test('a customer of the task search is read on the keypad, sent at once, and the next one comes', async ({
  page,
  servers,
}) => {
  await page.evaluate(() => {
    localStorage.setItem('velmora.isUploadCopyMeter', 'true')
    localStorage.setItem('velmora.isAutoCopyMeter', '"2"')
  })
  await page.goto('/#/pages/data/dnetcopy/SearchCopyUserList?flagState=address&address=青石巷9号')
  await page.getByText(customer(6)).click()
  const [preTo, next] = [
    (await stored(page, customer(6), 'preTo'))[0],
    (await stored(page, customer(7), 'clientName'))[0],
  ]
  const reading = String(Number(preTo) + 19)
  await press(page, ...reading)
  await expect(page.getByText('实用水量').locator('..')).toContainText('19')
  await press(page, '保存')

  await expect(page.locator('.reading-page')).toContainText(String(next))
  await expect(page.getByLabel('本期行至')).toHaveValue('')
  await expect
    .poll(() => stored(page, customer(6), 'thisTO, byyl, finished, isupload'))
    .toEqual([reading, 19, 1, 1])
  const [{ body }] = await servers.received('copy/uploadCopyData')
  expect(body.param).toMatchObject([{ clientId: customer(6), thisTo: reading, taskType: 1 }])
})

test('two quick thumbs press each key, and a swipe over the keys types none', async ({ page }) => {
  await open(page, 'halvenoreg', customer(3))
  const finger = async (name: string, id: number) => {
    const key = page.getByRole('button', { name, exact: true })
    const { x, y } = (await key.boundingBox())!
    return { x: x + 20, y: y + 20, id }
  }
  const [left, right, save] = [await finger('4', 0), await finger('6', 1), await finger('保存', 1)]
  const hand = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: (typeof left)[]) =>
    hand.send('Input.dispatchTouchEvent', { type, touchPoints })
  let last = left
  await touch('touchStart', last)
  for (const next of [right, await finger('1', 0), await finger('9', 1)]) {
    await touch('touchStart', last, next)
    await touch('touchEnd', last)
    last = next
  }
  await touch('touchEnd')
  await expect(page.getByLabel('本期行至')).toHaveValue('4619')

  await touch('touchStart', left)
  for (const way of [20, 60, 100]) await touch('touchMove', { ...left, x: left.x + way })
  await touch('touchEnd')
  await press(page, '5')
  await expect(page.getByLabel('本期行至')).toHaveValue('46195')

  await touch('touchStart', left)
  await touch('touchStart', left, save)
  await touch('touchEnd', save)
  await touch('touchEnd')
  await expect(page.getByText('输入的行至大于最大读数')).toBeVisible()
})

test('decimals are cut also where a keyboard tells with each key all that was typed', async ({
  page,
}) => {
  await open(page, 'halvenoreg', customer(3))
  const field = page.getByLabel('本期行至')
  await field.focus()
  const keyboard = await page.context().newCDPSession(page)
  for (const text of ['83', '83.', '83.5', '83.57']) {
    const end = { selectionStart: text.length, selectionEnd: text.length }
    await keyboard.send('Input.imeSetComposition', { text, ...end })
    await expect(field).toHaveValue(/^83\.?$/)
  }
  await field.blur()
  await expect(field).toHaveValue('83')
})

test('a remark is saved with the word that the keyboard is still making up', async ({ page }) => {
  await open(page, 'brodmere', customer(6))
  const [preTo] = await stored(page, customer(6), 'preTo')
  await page.getByLabel('本期行至').fill(String(Number(preTo) + 15))
  const remark = page.getByLabel('抄表备注')
  await remark.pressSequentially('门锁着 ')
  const keyboard = await page.context().newCDPSession(page)
  const word = { text: 'locked', selectionStart: 6, selectionEnd: 6 }
  await keyboard.send('Input.imeSetComposition', word)
  await expect(remark).toHaveValue('门锁着 locked')
  await press(page, '保存')
  await expect
    .poll(() => stored(page, customer(6), 'memoInfo, finished'))
    .toEqual(['门锁着 locked', 1])
})

test('a new remark comes behind the last one, wherever that is tapped', async ({ page }) => {
  await sql(page, `update tb_task set preMemoInfo = '按积水期估抄' where clientId = ?`, customer(6))
  await open(page, 'halvenoreg', customer(6))
  const remark = page.getByLabel('抄表备注')
  await remark.evaluate((field) => field.scrollIntoView()) // it moves down as the keypad makes room
  await remark.tap({ position: { x: 14, y: 20 } })
  await page.keyboard.type('，有狗')
  await expect(remark).toHaveValue('按积水期估抄，有狗')
})

test('a swipe leaves that word with its customer', async ({ page }) => {
  await open(page, 'brodmere', customer(6))
  const remark = page.getByLabel('抄表备注')
  await remark.focus()
  const keyboard = await page.context().newCDPSession(page)
  const word = { text: 'locked', selectionStart: 6, selectionEnd: 6 }
  await keyboard.send('Input.imeSetComposition', word)
  const swipe = async (from: number, to: number) => {
    const finger = (clientX: number) => [{ identifier: 0, clientX, clientY: 200 }]
    await remark.locator('..').dispatchEvent('touchstart', { touches: finger(from) })
    await remark.locator('..').dispatchEvent('touchend', { changedTouches: finger(to) })
  }
  await swipe(350, 100)
  await expect(page.getByText(customer(7))).toBeVisible()
  await expect(remark).toHaveValue('')
  await swipe(100, 350)
  await expect(page.getByText(customer(6))).toBeVisible()
  await expect(remark).toHaveValue('locked')
})

test('a photo that a check demands is kept and sent as it is taken', async ({ page, servers }) => {
  await open(page, 'halvenoreg', customer(3))
  const [preTo] = await stored(page, customer(3), 'preTo')
  await press(page, ...String(Number(preTo) + 130), '保存')
  await photograph(page, async () => {
    await tap(dialog(page, '需强制拍照'), '确定')
    await dialog(page).getByText('拍摄').tap()
  })
  await expect(page.getByRole('button', { name: '照片1', exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '拍照', exact: true })).toHaveText('1')
  await expect.poll(() => servers.received('file/upload')).toHaveLength(1)
  await press(page, '保存')
  const [{ body }] = await servers.received('file/upload')
  await expect
    .poll(() => stored(page, customer(3), 'finished, PhotoFile'))
    .toEqual([1, body.filename])
})

test('where nobody can read the dial the usage is typed, and the reading follows', async ({
  page,
  servers,
}) => {
  await open(page, 'ostrevan', customer(8))
  await press(page, '修改用水状态')
  await page.getByText('4:埋压').click()
  const usage = page.getByLabel('实用水量')
  await expect(usage).toBeFocused()
  expect((await servers.received('userInfo/updClientInfo'))[0].body).toMatchObject({
    clientId: customer(8),
    fieldName: '用水状态',
    oldValue: '1',
    newValue: '4',
  })

  await usage.fill('15')
  const reading = String(Number((await stored(page, customer(8), 'preTo'))[0]) + 15)
  await expect(page.getByLabel('本期行至')).toHaveValue(reading)
  await usage.press('Enter')
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()
  expect(await stored(page, customer(8), 'thisTO, byyl, waterState')).toEqual([
    reading,
    15,
    '4:埋压',
  ])
})

test('a change that the office refuses stays open with what was typed', async ({
  page,
  servers,
}) => {
  await open(page, 'halvenoreg', customer(8))
  await press(page, '菜单', '电话修改')
  const number = page.getByPlaceholder('输入手机号')
  await number.fill('13800000000')
  await servers.fail('userInfo/updClientInfo', { code: 500, msg: '号码已被占用' })
  await press(page, '确定')
  await expect(page.getByText('号码已被占用')).toBeVisible()
  await expect(number).toHaveValue('13800000000')
  await press(page, '确定')
  await expect(number).toBeHidden()
  expect(await stored(page, customer(8), 'mobileNo')).toEqual(['13800000000'])
})

test('from a list by date the arrows follow the previous readings, whatever the number', async ({
  page,
}) => {
  // Customer 9 was never read before, customer 15 last more than a year ago.
  await open(page, 'halvenoreg', customer(15), 2)
  await press(page, '下一户')
  await expect(page.getByText(customer(1))).toBeVisible()
  await press(page, '上一户')
  await expect(page.getByText(customer(15))).toBeVisible()
  await press(page, '上一户')
  await expect(page.getByText(customer(9))).toBeVisible()
  await press(page, '上一户')
  await expect(page.getByText('该表册已没有上一户！')).toBeVisible()
  await expect(page.getByText(customer(9))).toBeVisible()
})

test('whoever walks on and looks at another page is with that customer also after a restart', async ({
  page,
}) => {
  await open(page, 'halvenoreg', customer(6))
  await page.getByRole('button', { name: '下一户' }).evaluate((arrow: HTMLElement) => {
    arrow.click()
    location.hash = '#/pages/data/dataUpload'
  })
  await page.getByRole('heading', { name: '上传抄表' }).waitFor()
  await page.goBack()
  await expect(page.getByText(customer(7))).toBeVisible()
  await page.reload()
  await expect(page.getByText(customer(7))).toBeVisible()
})

test('the notice is printed before the reading is saved, too', async ({ page }) => {
  const printer = await fakePrinter(page)
  await open(page, 'halvenoreg', customer(6))
  await press(page, ...'98765', '打印通知单', '选择打印机')
  await expect(page.getByText('已连接')).toBeVisible()
  await press(page, '打印')
  await expect
    .poll(printer.paper)
    .toMatch(new RegExp(`户 号:${customer(6)}.*抄 见 度:98765.*自助缴费.*违约金`, 's'))
})

test('after the reading its remark can be saved until it is sent, and the customer can have his message', async ({
  page,
}) => {
  await open(page, 'imbrel', customer(6))
  const state = page.getByRole('button', { name: '修改用水状态' })
  await expect(state).toBeVisible()
  const [preTo] = await stored(page, customer(6), 'preTo')
  await page.getByLabel('本期行至').fill(String(Number(preTo) + 19))
  await press(page, '保存')
  await page.getByRole('button', { name: '备注保存' }).waitFor()
  await expect(state).toBeHidden()
  await page.getByLabel('抄表备注').fill('门锁着')
  await press(page, '备注保存')
  await expect.poll(() => stored(page, customer(6), 'memoInfo')).toEqual(['门锁着'])

  await sql(page, `update tb_task set isupload = 1 where clientId = ?`, customer(6))
  await open(page, 'korvel', customer(6))
  await expect(page.getByText('已上传', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '短信' })).toBeVisible()
})

test('water beside the meter stands in sight as long as it counts', async ({ page }) => {
  await page.evaluate(() => localStorage.setItem('velmora.isShowMakeMeter', 'true'))
  await open(page, 'imbrel', customer(6))
  const fold = page.getByRole('button', { name: '展开' })
  const field = page.getByPlaceholder('请输入补充水量')
  await fold.tap()
  await field.fill('7')
  await page.goto('/')
  await open(page, 'imbrel', customer(6))
  await fold.tap()
  await page.getByLabel('补充水量').tap()
  await page.keyboard.type('15') // over the 7
  await expect(field).toHaveValue('15')
  await field.fill('')
  await fold.tap()
  await expect(field).toBeHidden()
})
