import type { Page } from '@playwright/test'
import { fillIn } from '../fillIn'
import { expect, test } from '../fixtures'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { customer, dialog, goOffline, reading, tap, turn } from '../steps'

test.use({ serviceWorkers: 'allow' })

/** His meter is due for a check. */
const CUSTOMER = '0102003319'

test.beforeEach(async ({ page }) => {
  await openApp(page, '青石巷片区二册')
})

const open = (page: Page, screen: string) =>
  page.goto(`/#/pages/data/${screen}?clientId=${CUSTOMER}&sheetNo=010204`)

async function goToCheck(page: Page) {
  const demand = dialog(page, '请先进行周期检数据完善')
  await demand.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByLabel('表身号：')).not.toHaveValue('')
}

async function submit(page: Page) {
  await page.getByRole('button', { name: '提交数据' }).tap()
}

const onPhone = (page: Page) => sql(page, 'select thisTo, factory, isupload from tb_task_cycle')

test('a check made in a cellar lets the customer be read and goes out in the evening', async ({
  page,
  context,
  servers,
}) => {
  await goOffline(page)
  await open(page, 'meterDetail/index')
  await goToCheck(page)
  await submit(page)
  await dialog(page, '现地指针未填写').getByText('取消').tap()
  await fillIn(page, { 现地指针: '10702', 水表厂家: '清源智能' })
  await submit(page)

  await expect(reading(page)).toContainText(CUSTOMER)
  for (const digit of '10702')
    await reading(page).getByRole('button', { name: digit, exact: true }).tap()
  await expect(reading(page).getByLabel('本期行至')).toHaveValue('10702')
  expect(await onPhone(page)).toEqual([['10702', '3', 0]])

  await context.setOffline(false)
  await page.goto('/#/pages/data/dataUpload')
  await tap(page, '上传抄表')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('周期检任务上传成功')).toBeVisible()
  const [{ body }] = await servers.received('uploadCycleData')
  expect(body).toMatchObject([{ thisTo: '10702', factory: '3' }])
  // The check's own sending, which may still get through, writes the name otherwise.
  expect([body[0].clientId, body[0].clientid]).toContain(CUSTOMER)
  await expect.poll(() => onPhone(page)).toEqual([['10702', '3', 1]])
})

test('a check in the middle of a save keeps the typed reading, and a refused one can be mended', async ({
  page,
  servers,
}) => {
  await open(page, 'dcopy/copyMeterDetailDudeduvedu')
  await reading(page).getByLabel('本期指数').fill('10790')
  await reading(page).getByRole('button', { name: '保存', exact: true }).tap()
  await goToCheck(page)
  await page.getByLabel('现地指针：').fill('1079')
  await servers.fail('uploadCycleData', { code: 500, msg: '指针有误' })
  await submit(page)
  await expect(page.getByText('指针有误')).toBeVisible()
  await expect(reading(page).getByLabel('本期指数')).toHaveValue('10790')
  expect(await onPhone(page)).toMatchObject([['1079', expect.anything(), 0]])

  await open(page, 'meterDetail/index')
  await expect(reading(page)).toContainText('抄表单价')
  await page.getByRole('button', { name: '菜单' }).filter({ visible: true }).tap()
  await page.getByRole('button', { name: '周期检' }).tap()
  await expect(page.getByLabel('现地指针：')).toHaveValue('1079')
  await page.getByLabel('现地指针：').fill('10790')
  await submit(page)
  await expect.poll(() => onPhone(page)).toMatchObject([['10790', expect.anything(), 1]])
  const [{ body }] = await servers.received('uploadCycleData')
  expect(body).toMatchObject([{ clientid: CUSTOMER, thisTo: '10790', finished: '1' }])
})

test('who leaves a check undone is led back to the list, also after a restart', async ({
  page,
}) => {
  await page.goto('/#/pages/data/copyMeterList?sheetNo=010204')
  for (const restarts of [false, true]) {
    await customer(page, 18).tap()
    await turn(page)
    await goToCheck(page)
    if (restarts) await page.reload()
    await expect(page.getByLabel('表身号：')).not.toHaveValue('')
    await page.goBack()
    await expect(customer(page, 18)).toBeVisible()
  }
  await open(page, 'dcopy/copyMeterDetailDudeduvedu')
  await reading(page).getByLabel('本期指数').fill('10790')
  await reading(page).getByRole('button', { name: '保存', exact: true }).tap()
  await goToCheck(page)
  await page.goBack()
  await expect(reading(page).getByLabel('本期指数')).toHaveValue('10790')
})
