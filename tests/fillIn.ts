import { expect, type Locator, type Page } from '@playwright/test'
import { photograph } from './steps'

/** Fills in a form of the app by its labels, whatever kind of control stands there. Several choices are joined by ",". */
export async function fillIn(page: Page, answers: Record<string, string>) {
  for (const [label, answer] of Object.entries(answers))
    await fill(page, field(page, label), answer)
}

/** The field with this label, with or without the colon that some pages write after it. */
export const field = (page: Page, label: string) =>
  page
    .locator('.form-field')
    .filter({ visible: true, has: page.getByText(new RegExp(`^${label}[:：]?$`)) })

async function fill(page: Page, field: Locator, answer: string) {
  const text = field.getByRole('textbox')
  const buttons = field.getByRole('radiogroup')
  await text.or(buttons).or(field.getByRole('button')).first().waitFor()
  if (await text.count()) {
    // As a hand does: `fill` would first take out what stands there.
    await text.tap()
    await text.press('End')
    await page.keyboard.type(answer)
    await text.blur()
  } else if (await buttons.count()) await choose(buttons, 'radio', answer)
  else {
    await field.getByRole('button').tap()
    await pick(page.getByRole('dialog'), answer)
    await expect(page.locator('[class*=leave-active]')).toHaveCount(0) // the sheet's 确定 isn't the page's
  }
}

const choose = (list: Locator, role: 'radio' | 'checkbox', answer: string) =>
  list.getByRole(role, { name: answer, exact: true }).tap()

/** In the sheet that came up from the bottom. */
async function pick(sheet: Locator, answer: string) {
  const option = sheet.getByRole('radio').or(sheet.getByRole('checkbox'))
  await option.or(sheet.locator('.van-picker')).first().waitFor()
  if (await sheet.locator('.van-picker').count()) return pickDate(sheet, answer)
  const search = sheet.getByRole('search').getByRole('textbox')
  const isSearched = (await search.count()) > 0
  const role = (await sheet.getByRole('radio').count()) ? 'radio' : 'checkbox'
  for (const each of role === 'radio' ? [answer] : answer.split(',')) {
    if (isSearched) {
      await search.fill(each)
      // The one that is looked for moves up once the others go.
      await expect(option.filter({ hasNotText: each })).toHaveCount(0)
    }
    await choose(sheet, role, each)
  }
  if (role === 'checkbox') await sheet.getByRole('button', { name: '确定' }).tap()
}

/** "2026-06-18", or with a time "2026-06-18 08:30". */
async function pickDate(sheet: Locator, answer: string) {
  const pickers = sheet.locator('.van-picker')
  const [day, time] = answer.split(' ')
  await turn(pickers.first(), day.split('-'))
  if (time) {
    await sheet.getByText('下一步').tap()
    await turn(pickers.nth(1), time.split(':'))
  }
  await sheet.getByText('确认').tap()
}

async function turn(picker: Locator, parts: string[]) {
  const columns = picker.locator('.van-picker-column')
  for (const [at, part] of parts.entries())
    await columns.nth(at).getByText(part, { exact: true }).dispatchEvent('click')
}

/** Takes a photo for the field with this label. */
export async function photographField(page: Page, label: string) {
  const photos = field(page, label).locator('.photo-tile')
  const before = await photos.count()
  await photograph(page, async () => {
    await field(page, label)
      .getByRole('button', { name: `${label}拍照` })
      .tap()
    await page.getByText('拍摄', { exact: true }).tap()
  })
  // The camera's key moves on for the new photo: a tap in that moment would miss it.
  await expect(photos.nth(before)).toBeVisible()
}
