import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import { customer, dialog, figureIn, openFromWorkbench, reading, screen, tap, turn } from '../steps'

/** Everything that the office sends to be seen again lies in one book. */
async function openBook(page: Page, what: '复核' | '复抄', books: string, edition = 'halvenoreg') {
  const app = `/?edition=${edition}&on=showTemplate,showAding`
  await page.goto(`${app}#/pages/data/dataExtract`)
  await tap(page, '下载')
  await page.getByRole('button', { name: `${what}数据下载` }).tap()
  await page.getByText(`${what}数据下载成功`).waitFor()
  if (what === '复核') await page.getByRole('button', { name: '确定' }).tap()
  await page.goto(`${app}#/pages/business/reviewMeter/${books}`)
  await page.getByRole('button', { name: /总户数/ }).tap()
}

const isUploaded = async (page: Page, table: string, copyNo: number) =>
  (await sql(page, `select isupload from ${table} where copyNo = ?`, copyNo))[0][0]

/** Types a reading so many cubic metres above the previous one and saves it. */
async function read(page: Page, usage: number) {
  const field = reading(page).getByLabel('本期行至')
  const previous = await reading(page).locator('.previous dd').innerText()
  await field.fill(String(parseInt(previous) + usage))
  await tap(reading(page), '保存')
}

test('a review is asked about, saved with a memo, and stays when the server refuses it by name', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await openBook(page, '复核', 'copytoreview')
  await expect(page.getByRole('tab', { name: '未抄表用户(12)' })).toBeVisible()
  await customer(page, 4).tap()
  await read(page, 30)
  await tap(dialog(page, '本期水量大于上限！'), '确定')
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()

  await reading(page).getByLabel('抄表备注').fill('已与用户核对')
  await tap(page, '备注保存')
  await expect(page.getByText('备注保存成功')).toBeVisible()
  await turn(page)
  await read(page, 3)
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()
  await tap(page, '返回')
  await expect(page.getByRole('tab', { name: '已抄表用户(2)' })).toBeVisible()

  const [[refused]] = await sql(page, 'select clientId from tb_task_fh where copyNo = 4')
  await servers.fail('copy/uploadCopyData', { refuse: [refused] } as never)
  await page.goto('/?on=showTemplate#/pages/data/dataUpload')
  await tap(page, '上传复核')
  await expect.poll(() => isUploaded(page, 'tb_task_fh', 5)).toBe(1)
  expect(await isUploaded(page, 'tb_task_fh', 4)).toBe(0)
})

test('the reading that the office sent to be reviewed gives way to the one that is typed', async ({
  page,
}) => {
  await openApp(page)
  await openBook(page, '复核', 'copytoreview')
  await customer(page, 13).tap()
  const field = reading(page).getByLabel('本期行至')
  const isGiven = async () => {
    await expect(field).toHaveClass(/given/)
    await expect(field).toHaveValue('') // so that no keyboard takes it for the beginning of its word
  }
  await isGiven()
  expect(await figureIn(field)).toBe('638')
  // It is the tap that brings up the phone's keyboard.
  await field.tap({ position: { x: 25, y: 20 } })
  await page.keyboard.type('640')
  await expect(field).toHaveValue('640')
  await page.keyboard.press('.')
  await turn(page, '上一户')
  await turn(page)
  await field.blur()
  await isGiven()

  await turn(page, '上一户')
  await isGiven()
  await page.keyboard.press('.')
  await isGiven()
  await page.keyboard.press('Backspace')
  await expect(field).not.toHaveClass(/given/)

  await turn(page, '上一户')
  await isGiven()
  // Some keyboards tell with each key all that they have typed.
  const keyboard = await page.context().newCDPSession(page)
  for (const text of ['6', '64', '640']) {
    const end = { selectionStart: text.length, selectionEnd: text.length }
    await keyboard.send('Input.imeSetComposition', { text, ...end })
    await expect(field).toHaveValue(text)
  }

  await turn(page, '上一户')
  await isGiven()
  // Others don't name the key that deletes, nor is there anything to delete for them.
  const press = async (windowsVirtualKeyCode: number) => {
    for (const type of ['rawKeyDown', 'keyUp'] as const) {
      const key = { type, key: 'Unidentified', windowsVirtualKeyCode }
      await keyboard.send('Input.dispatchKeyEvent', key)
    }
  }
  await press(0) // at the side of the phone
  await isGiven()
  await press(229)
  await expect(field).not.toHaveClass(/given/)
})

test('a reading is taken again, sent at once, and none goes on a meter below the last one', async ({
  page,
  servers,
}) => {
  await openApp(page)
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await openBook(page, '复抄', 'copyduplicate')
  await page.getByRole('button', { name: '表册号：' }).first().tap()
  await read(page, -1)
  await expect(page.getByText('您输入的本期行至小于上期 有误 请确认！')).toBeVisible()
  await read(page, 9)
  await expect(page.getByText('已上传', { exact: true })).toBeVisible()
  const [{ body }] = await servers.received('copy/uploadCopyData')
  expect(body.param).toMatchObject([{ taskType: 5, extendId: expect.stringMatching(/^7\d{4}$/) }])
})

test('Tarvish sends a review back', async ({ page, servers }) => {
  await openApp(page)
  await openBook(page, '复核', 'copytoreview', 'tarvish')
  await customer(page, 4).tap()
  await tap(screen(page, '复核详情'), '菜单')
  await tap(page, '退单')
  await expect(page.getByRole('tab', { name: '未抄表用户(11)' })).toBeVisible()
  await expect(customer(page, 4)).toBeHidden()
  expect(await servers.received('copy/backAssign')).toHaveLength(1)
})

test('a menu leads to any meter on the phone by its account number', async ({ page, servers }) => {
  await openApp(page, '青石巷片区二册')
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await openFromWorkbench(page, '抄表录入')
  const account = dialog(page).getByPlaceholder('请输入户号')
  await account.fill('99')
  await tap(page, '确定')
  await expect(page.getByText('未查找到数据')).toBeVisible()
  await account.fill('0102003311')
  await tap(page, '确定')
  await reading(page).getByPlaceholder('请输入补充水量').fill('2')
  await page.getByRole('button', { name: '展开' }).tap()
  const state = page.getByRole('button', { name: '修改用水状态' })
  await expect(state).toBeVisible()
  await read(page, 9)
  await expect(page.getByText('已上传', { exact: true })).toBeVisible()
  await expect(state).toBeHidden()
  const [{ body }] = await servers.received('copy/uploadCopyData')
  expect(body.param).toMatchObject([{ clientId: '0102003311', waterSupplement: 2 }])

  await page.goto('/#/pages/business/bcopy/copyMeterAreaList')
  await page.getByRole('button', { name: '河东片区' }).tap()
  await expect(page.getByRole('button', { name: '青石巷片区二册' })).toBeVisible()
})
