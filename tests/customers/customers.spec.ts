import type { Page } from '@playwright/test'
import { field, fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { openFromWorkbench, row, screen, tab, tap } from '../steps'

const CUSTOMER = '0102003167'

async function fromMenu(page: Page, entry: string) {
  await tap(page, '菜单')
  await tap(page, entry)
}

const openEdition = (page: Page, edition: string, path: string) =>
  page.goto(`/?edition=${edition}#/pages/${path}`)

test.beforeEach(({ page }) => openApp(page))

test('a customer is found, his bills are read, his number is changed and his meter surveyed', async ({
  page,
  servers,
}) => {
  await openFromWorkbench(page, '用户查询')
  const search = page.getByRole('search').filter({ visible: true })
  const by = async (kind: string) => {
    await page.locator('button.field:visible').click()
    await page.getByRole('dialog').getByText(kind, { exact: true }).click()
  }
  const find = async (text: string) => {
    await search.getByRole('textbox').tap()
    await page.keyboard.type(text) // over the one before
    await search.getByRole('button', { name: '查询' }).click()
  }
  await by('表册号')
  await find('010201')
  await expect(row(page)).toBeVisible()
  await find('010204')
  await expect(page.getByText('户号：0102003301')).toBeVisible()
  await search.getByRole('textbox').tap()
  await search.getByRole('textbox').tap() // sets the cursor, to change a digit
  await page.keyboard.press('Backspace')
  await page.keyboard.type('3')
  await search.getByRole('button', { name: '查询' }).click()
  await expect(page.getByText('户号：0102003151')).toBeVisible()
  await by('地址')
  await find('青石巷10号2幢3单元302室')
  await row(page, '户号：0102003167').tap()

  const details = screen(page, '用户详情')
  await expect(details.getByText('水表位置')).toBeVisible()
  await tab(page, '用水明细').dispatchEvent('click') // a journey's tap may scroll the page, too
  await expect(page.getByRole('button', { name: /欠费 71\.60/ })).toHaveCount(4)
  await expect(details.getByText(CUSTOMER)).toBeInViewport()
  await page.getByRole('button', { name: '查看图片' }).click()
  await expect(page.locator('.van-image-preview img').first()).toBeVisible()
  await page.goBack()
  await tab(page, '基本详情').tap()
  await details.getByText('表册名').scrollIntoViewIfNeeded()
  await tab(page, '用水明细').tap()
  await expect(page.getByRole('button', { name: /待缴费/ })).toBeInViewport()

  await fromMenu(page, '修改手机号码')
  await fillIn(page, { 新号码: '139000001877' })
  const confirm = page.getByRole('button', { name: '确定' })
  await confirm.click()
  await expect(field(page, '新号码')).toContainText('请填写正确手机号格式')
  await field(page, '新号码').getByRole('textbox').press('End')
  await page.keyboard.press('Backspace')
  await servers.fail('userInfo/updClientInfo', { code: 500, msg: '号码已被占用' })
  await confirm.click()
  await expect(page.getByText('号码已被占用')).toBeVisible()
  await confirm.dblclick()
  await expect(page.getByText('数据提交成功')).toBeVisible()
  await tab(page, '基本详情').tap()
  await expect(page.getByText('13900000187')).toBeVisible()
  expect(await servers.received('userInfo/updClientInfo')).toHaveLength(1)

  await fromMenu(page, '水表普查')
  await fillIn(page, {
    表身号是否可见: '可见',
    口径是否相符: '相符',
    挂表方式: '墙表',
    用水性质: '居民生活用水',
    其他异常: '无',
  })
  await field(page, '表身号').getByRole('textbox').tap()
  await page.keyboard.type('520119046') // over the number on record
  await page.getByRole('button', { name: '提交数据' }).click()
  await expect(page.getByText('修改成功')).toBeVisible()
  const [{ body: survey }] = await servers.received('meterSurvey')
  expect(survey).toMatchObject({ oldMeterNo: '418822169', meterNo: '520119046' })
  await expect(screen(page, '用户详情')).toBeVisible()
  await fromMenu(page, '普查记录')
  await expect(page.getByRole('button', { name: /铅封号/ })).toHaveCount(2)
})

test('a valve that is not reached says so, and tells what it was ordered', async ({
  page,
  servers,
}) => {
  const platform = 'Corvanet/device/netmetercmd.action'
  await openEdition(page, 'quarnis', `data/pirrowesearch/quarnisSearch?clientId=${CUSTOMER}`)
  await tab(page, '开关阀').tap()
  await expect(page.getByText('暂无数据~')).toBeVisible()
  await servers.fail(platform, { code: 500, msg: '表具离线' })
  await page.getByRole('button', { name: '水表关阀' }).click()
  await expect(page.getByRole('dialog').getByText('表具离线')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '水表关阀' }).dblclick()
  await expect(page.getByText('指令下发成功')).toBeVisible()
  await tab(page, '水表档案').tap()
  await expect(page.getByText('关阀', { exact: true })).toBeVisible()
  await tab(page, '开关阀').tap()
  await expect(page.getByRole('button', { name: /^关阀/ })).toHaveCount(1)
})

test('from an area down to a customer, on whom a call is made', async ({ page, servers }) => {
  await openEdition(page, 'pirrowe', 'area/areaQuery')
  await row(page, '青石巷小区').tap()
  await row(page, '青石巷片区一册').tap()
  await page.getByPlaceholder('支持地址模糊查询').fill('10号2幢3单元')
  await page.keyboard.press('Enter')
  await row(page, '户号：0102003167').tap()
  await tab(page, '催缴记录').tap()
  await expect(page.getByRole('button', { name: /电话催缴/ })).toBeVisible()
  await fromMenu(page, '现场催收')
  await fillIn(page, { 备注: '家中无人' })
  await servers.fail('file/upload', { status: 500 })
  await photographField(page, '上传图片')
  await expect(page.getByRole('button', { name: '上传失败，重新上传' })).toBeVisible()
  await page.getByRole('button', { name: '提交' }).click()
  await expect(page.getByText('催缴记录上传成功')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('button', { name: /现场催收/ })).toBeVisible()
  const [{ body }] = await servers.received('AppManage/emptyTaskFeeUpload')
  expect(body).toMatchObject({ clientId: CUSTOMER, remark: '家中无人' })
  expect(body.photoFile).toMatch(/^\d{8}\/1001-0102003167-\d+\.jpg$/)
})
