import type { Page } from '@playwright/test'
import { expect, test } from '../../fixtures'
import { openApp } from '../../openApp'
import { sql } from '../../phoneDatabase'
import { reading, tap } from '../../steps'

interface Screen {
  /** The edition whose book search opens the screen; the others are opened by their address. */
  edition?: string
  /** Labels in their order, without what is folded away. */
  fields: string
  /** Once the customer is read. */
  menu: string
}

export const customer = '0102003311'
const words = (text: string) => text.split(/\s+/)

/** Opens the customer on a reading screen. */
export async function openScreen(page: Page, path: string, edition?: string) {
  if (!edition) {
    return page.goto(`/#/pages/data/${path}?clientId=${customer}&sheetNo=010204&tabtext=未抄`)
  }
  await page.goto(`/?edition=${edition}&on=queryClientId#/pages/data/copyMeterInformation`)
  const number = page.getByPlaceholder('请输入户号')
  const panel = page.getByRole('button', { name: '请选择查询条件' })
  await number.or(panel).waitFor()
  if (await panel.isVisible()) await panel.tap()
  await number.fill(customer)
  await number.press('Enter') // the search key of the phone's keyboard
  await expect(page).toHaveURL(new RegExp(path))
}

/** For each test of a file: the phone of a reader in the morning. */
export const inTheMorning = ({ page }: { page: Page }) => openApp(page, '青石巷片区二册')

/** Demands a screen's fields and menu, and that it saves a reading. */
export function tryScreen(path: string, { edition, fields, menu }: Screen) {
  test(`${path} shows its fields and menu, and saves a reading`, async ({ page }) => {
    await openScreen(page, path, edition)
    const record = reading(page)
    await expect(record.locator('.fields .label')).toHaveText(words(fields))

    const previous = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
    const degree = String(Number(previous[0][0]) + 20)
    await record.getByLabel(/^本期(?!备注)/).fill(degree)
    await record.getByRole('button', { name: '保存' }).tap()
    await expect(page.getByText('抄表成功')).toBeVisible()
    const stored = 'select thisTO, byyl, finished from tb_task where clientId = ?'
    expect(await sql(page, stored, customer)).toEqual([[degree, 20, 1]])

    await tap(page, '菜单')
    await expect(page.locator('.side-menu button')).toHaveText(words(menu))
  })
}
