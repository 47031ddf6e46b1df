import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import { dialog, figureIn, reading, screen, tap } from '../steps'

const customer = '0102003312'

test.beforeEach(({ page }) => openApp(page, '青石巷片区二册'))

for (const [edition, path] of [
  ['ferrant', 'dcopy/copyMeterDetailFerrant'],
  ['quarnis', 'dcopy/copyMeterDetailQuarnis'],
])
  test(`a correction that was typed on ${path} and left is saved there, and sent`, async ({
    page,
    servers,
  }) => {
    const [[previous]] = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
    const [saved, right] = [11, 12].map((usage) => String(Number(previous) + usage))
    await sql(page, `delete from tb_task where clientId <> ?`, customer)
    await page.evaluate(() => localStorage.setItem('velmora.isAutoCopyMeter', '"2"'))
    await page.goto(`/?edition=${edition}#/pages/data/${path}?clientId=${customer}&sheetNo=010204`)
    const field = reading(page).getByLabel('本期行至')
    await field.fill(saved)
    await tap(reading(page), '保存')
    await expect(page.getByText('该表册已抄表结束！')).toBeVisible()
    await expect(page.getByText('未保存')).toBeHidden()
    await field.fill(right)
    await expect(page.getByText(`已保存的是 ${saved}`)).toBeVisible()

    await page.goto('/#/pages/data/dataUpload')
    await tap(page.locator('.outbox-row'), '去保存')
    await expect(page).toHaveURL(new RegExp(path))
    await expect.poll(() => figureIn(field)).toBe(right)
    await tap(reading(page), '保存')
    await page.goBack()
    await tap(screen(page, '上传抄表'), '上传抄表')
    await tap(dialog(page, '是否上传已抄表数据'), '确定')
    await expect.poll(() => servers.received('uploadCopyData')).toHaveLength(1)
    const [{ body }] = await servers.received('uploadCopyData')
    expect(body.param).toMatchObject([{ clientId: customer, thisTo: right }])
  })
