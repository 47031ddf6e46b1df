import type { Page } from '@playwright/test'
import { field, fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { dialog, downloadCodes, key, row, screen, signIn, tap } from '../steps'

const report = (page: Page) => screen(page, '详情')
const restored = (page: Page) => report(page).getByText('已恢复上次未提交的内容')

async function openTask(page: Page, customer: string) {
  await page.goto('/#/pages/data/tableChange')
  await row(page, customer).tap()
  await openReport(page)
}

async function openReport(page: Page) {
  await tap(screen(page, '用户信息'), '信息录入')
  await field(page, '拆表底度').waitFor()
}

test('who leaves a filled form by the back key finds it again in a new start, and sends it', async ({
  page,
  servers,
}) => {
  await signIn(page)
  await downloadCodes(page)
  await openTask(page, '石望舒')
  await fillIn(page, { 新表身号: '520119046', 拆表底度: '98765' })
  await photographField(page, '施工图片')
  await page.goBack()
  await openReport(page)
  await expect(restored(page)).toBeVisible()
  await page.goBack()
  await page.reload()

  await openTask(page, '叶知夏')
  const meterNo = field(page, '新表身号').getByRole('textbox')
  await expect(meterNo).toHaveValue('')
  await expect(meterNo).toHaveCSS('font-size', '16px')
  await expect(restored(page)).toBeHidden()
  await openTask(page, '石望舒')
  await expect(restored(page)).toBeVisible()
  // The second tap of somebody in a hurry falls on the question's own key, and answers nothing.
  const { x, y } = (await key(report(page), '提交').boundingBox())!
  await page.evaluate(
    async ([x, y]) => {
      const press = () => document.elementFromPoint(x, y)?.closest('button')?.click()
      press()
      await new Promise((resolve) => setTimeout(resolve, 200))
      press()
    },
    [x + 300, y + 20],
  )
  await tap(dialog(page, '是否提交数据'), '确定')
  await expect(report(page)).toBeHidden()
  expect(await servers.received('meterService/uploadChgMeterInfo')).toMatchObject([
    {
      body: { newMeterNo: '520119046', oldTo: '98765', photoFile: expect.stringMatching(/\.jpg$/) },
    },
  ])
})
