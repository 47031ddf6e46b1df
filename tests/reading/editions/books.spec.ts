import { expect, test } from '../../fixtures'
import { customer as customerAt } from '../../steps'
import { inTheMorning } from './tryScreen'

test.beforeEach(inTheMorning)

test('the customers of a book open the screen by whose rules they are read', async ({ page }) => {
  for (const [edition, screen] of Object.entries({
    drossard: /copyMeterDetailDrossard/,
    korvel: /meterDetail\/index/,
  })) {
    await page.goto(`/?edition=${edition}#/pages/data/copyMeterList?sheetNo=010204`)
    await customerAt(page, 1).tap()
    await expect(page).toHaveURL(screen)
  }
})
