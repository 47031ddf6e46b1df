import type { Page } from '@playwright/test'
import { fakeCamera, showCode } from '../camera'
import { fillIn } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { openFromWorkbench, screen, tap } from '../steps'

const numbers = (first: number, count: number) =>
  Array.from({ length: count }, (_, index) => String(first + index))

/** What a stock-in names beside its meters. */
const staff = {
  合同编号: 'HT-2026-018',
  入库类型: '新购入库',
  库存点位: '总库',
  仓库保管员: '刘桂芳',
}

const scanner = (page: Page) => page.getByRole('dialog', { name: '扫描水表' })

const scanned = (page: Page, count: number) =>
  expect(scanner(page).getByText(/^[入出]库数量/)).toHaveText(new RegExp(`\\D${count}$`))

test.beforeEach(async ({ page }) => {
  await fakeCamera(page)
  await openApp(page)
})

test('50 meters are scanned in, outlive a closed app, and are booked once', async ({
  page,
  servers,
}) => {
  await openFromWorkbench(page, '入库')
  await page.getByRole('button', { name: '扫描水表' }).click()
  await showCode(page, `青石水表厂 ${numbers(418823601, 47).join()}`, 'PDF417')
  await scanned(page, 47)
  for (const meterNo of numbers(418823648, 2)) {
    await showCode(page, meterNo)
    await expect(scanner(page).getByText(meterNo)).toBeVisible()
  }
  await showCode(page, '418823690')
  await expect(page.getByRole('alert')).toContainText('该表已入库，请勿重复添加！')
  await showCode(page, '418823601,999')
  await expect(page.getByRole('alert')).toContainText('表身号请勿重复')
  await expect(page.getByRole('alert')).toContainText('999')
  await page.getByRole('button', { name: '输入' }).click()
  await page.getByRole('dialog', { name: '表身号' }).getByRole('textbox').fill('418823650')
  await page.getByRole('button', { name: '确定' }).click()
  await scanned(page, 50)

  // The phone closes the app before anything is staged.
  await page.reload()
  await expect(page.getByText('已恢复上次未提交的内容')).toBeVisible()
  await fillIn(page, staff)
  await page.getByRole('button', { name: '保存' }).click()
  await expect(screen(page, '入库确认')).toBeVisible()

  // Later the staging comes back from the warehouse.
  await page.goto('about:blank')
  await page.goto('/')
  await openFromWorkbench(page, '入库')
  await page.getByText('存在入库缓存数据，是否恢复？').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('heading', { name: '入库水表 50' })).toBeVisible()
  await page.getByRole('button', { name: '保存' }).click()

  await servers.fail('meterInBound/meterInBound', { status: 500, msg: '仓库忙' })
  const book = page.getByRole('button', { name: '直接入库' })
  await book.click()
  await expect(page.getByText('仓库忙')).toBeVisible()
  await book.dblclick()
  await page.getByRole('button', { name: /^RK/ }).click()
  await expect(page.getByRole('button', { name: /^4188236/ })).toHaveCount(50)
  expect(await servers.received('meterInBound/meterInBound')).toHaveLength(1)
  const sought = page.getByRole('textbox', { name: '请输入表身号' })
  for (const meterNo of ['418823650', '418823601']) {
    await sought.tap()
    await page.keyboard.type(meterNo) // over the one before
    await tap(page, '搜索')
    await expect(sought).toHaveValue(meterNo)
  }

  // What is booked is behind the user.
  await page.goBack()
  await page.goBack()
  await expect(screen(page, '入库管理')).toBeVisible()
})

test('meters go out for two work orders with exactly what these need', async ({
  page,
  servers,
}) => {
  await openFromWorkbench(page, '出库')
  await fillIn(page, {
    出库类型: '工单捆绑领用',
    出库库经手人: '苏婷',
    仓库保管员: '刘桂芳',
    接收单位: '城东营业所',
  })
  await page.getByRole('checkbox', { name: '绑定工单' }).click()
  await tap(page, '选择')
  for (const order of ['GD2026601', 'GD2026602', 'GD2026603'])
    await page.getByRole('checkbox', { name: order }).click()
  await page.getByRole('button', { name: '确认选择' }).click()
  await expect(page.getByText(/^待出库数\s*7$/)).toBeVisible()

  await page.getByRole('button', { name: '扫描水表' }).click()
  await showCode(page, numbers(417130001, 3).join())
  await scanned(page, 3)
  await showCode(page, numbers(417120001, 3).join())
  await scanned(page, 6)
  await showCode(page, '417130004')
  await expect(page.getByRole('alert')).toContainText('该类型水表已满，请核对后再出库！')
  await page.getByRole('button', { name: '完成' }).click()

  const save = page.getByRole('button', { name: '保存' })
  await save.click()
  await expect(page.getByText('本次出库数量与待出库数不符！')).toBeVisible()
  await page.getByRole('button', { name: '删除工单GD2026603' }).click()
  await expect(page.getByText(/^待出库数\s*6$/)).toBeVisible()
  await save.click()
  await page.getByRole('button', { name: '直接出库' }).click()
  await page.getByRole('button', { name: '详情' }).click()
  await expect(page.getByText('HT-2026-021,HT-2026-018')).toBeVisible()

  const [{ body }] = await servers.received('meterOutBound/meterOutBoundStaging')
  expect(body).toMatchObject({
    quantity: '6',
    bindingType: '2',
    bindingMeterTotal: 6,
    workflowIdS: 'GD2026601,GD2026602',
  })
})

test('every number of a label is booked or named, however late the warehouse answers', async ({
  page,
  servers,
}) => {
  await openFromWorkbench(page, '入库')
  const list = page.locator('.meter-list')
  await tap(page, '扫描水表')
  await showCode(page, '418823601')
  await scanned(page, 1)
  await servers.fail('meterInBound/getMeterInfoByMeterNo', { delay: 1500 })
  const read = page.waitForRequest(/getMeterInfoByMeterNo/)
  // One that is listed, one that is in the warehouse already, an unknown one and a good one.
  await showCode(page, '418823601,418823690,999,418823602')
  await read
  await tap(scanner(page), '完成')
  await expect(list.getByText('待核对')).toBeVisible()
  await expect(list.getByRole('heading')).toHaveText('入库水表 2')
  await expect(list.getByText('418823690 该表已入库，请勿重复添加！')).toBeVisible()
  await expect(list.getByText('999 仓库中没有该表身号')).toBeVisible()
  await page.reload()
  await tap(list, '删除999')
  await expect(list.getByText('999 仓库中没有该表身号')).toBeHidden()

  await fillIn(page, staff)
  const refusal = { status: 500, msg: '表身号418823602已入库' }
  await servers.fail('meterInBound/meterInBoundStaging', refusal)
  await tap(page, '保存')
  const named = list.getByRole('button', { name: /^418823602/ })
  await expect(named).toContainText('表身号418823602已入库')
  await named.tap()
  await tap(page, '删除')
  await tap(page, '保存')
  await tap(screen(page, '入库确认'), '直接入库')
  await expect(screen(page, '入库记录')).toBeVisible()
  const [{ body }] = await servers.received('meterInBound/meterInBound')
  expect(body.meterInfoList.map(({ meterNo }: { meterNo: string }) => meterNo)).toEqual([
    '418823601',
  ])
})

test('a booking that is begun anew lists the meters that come then', async ({ page }) => {
  await openFromWorkbench(page, '入库')
  const add = async (meterNo: string) => {
    await page.getByRole('textbox', { name: '表身号' }).fill(meterNo)
    await tap(page, '新建')
    await tap(page.getByRole('dialog', { name: '水表' }), '确定')
  }
  await add('418823601')
  await expect(page.getByRole('heading', { name: '入库水表 1' })).toBeVisible()
  await page.reload()
  await tap(page, '重新填写')
  await tap(page, '确定')
  await expect(page.getByRole('heading', { name: '入库水表 0' })).toBeVisible()
  await add('418823602')
  await expect(page.getByRole('button', { name: /^418823602/ })).toBeVisible()
})

test('a typed number is answered for, though a label lies before the camera', async ({ page }) => {
  await openFromWorkbench(page, '入库')
  await tap(page, '扫描水表')
  await showCode(page, '418823601')
  await scanned(page, 1)
  const whole = page.viewportSize()!
  await tap(page, '输入')
  await page.setViewportSize({ ...whole, height: 400 }) // the keyboard covers the label
  await page.waitForTimeout(2000) // while he types
  await page.getByRole('dialog', { name: '表身号' }).getByRole('textbox').fill('999')
  await tap(page, '确定')
  await page.setViewportSize(whole)
  await expect(page.getByRole('alert')).toContainText('999')
  await page.waitForTimeout(1000)
  await expect(page.getByRole('alert')).toContainText('999')
})

test('calibers that were put right stay so on the way back, and are booked so', async ({
  page,
  servers,
}) => {
  await openFromWorkbench(page, '入库')
  await fillIn(page, staff)
  await tap(page, '扫描水表')
  await showCode(page, '418950001,418950002')
  await scanned(page, 2)
  await tap(scanner(page), '完成')
  await tap(page, '保存')
  await tap(screen(page, '入库确认'), '修改')
  await screen(page, '修改口径')
    .getByRole('button', { name: /^418950001/ })
    .tap()
  await page.getByText('DN65', { exact: true }).tap()
  await tap(page, '确认修改')
  await expect(screen(page, '水表入库')).toBeVisible()
  await page.goBack()
  await page.goBack()
  await expect(screen(page, '入库确认')).toContainText('DN65')
  await page.goBack()
  await expect(screen(page, '水表入库').getByRole('button', { name: /^418950001/ })).toContainText(
    'DN65',
  )
  await tap(page, '保存')
  await tap(screen(page, '入库确认'), '直接入库')
  await expect(screen(page, '入库记录')).toBeVisible()
  const [{ body }] = await servers.received('meterInBound/meterInBound')
  expect(body.meterInfoList.map(({ caliber }: { caliber: string }) => caliber).sort()).toEqual([
    '50',
    '65',
  ])
})
