import type { Page } from '@playwright/test'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import { customer as customerAt, dialog, key, photograph, reading, screen, tap } from '../steps'

interface Screen {
  /** The edition whose book search opens the screen; the others are opened by their address. */
  edition?: string
  /** Labels in their order, without what is folded away. */
  fields: string
  /** Once the customer is read. */
  menu: string
}

const screens: Record<string, Screen> = {
  'dcopy/copyMeterDetailLantero': {
    edition: 'lantero',
    fields: `户号 序号 户名 地址 表身号 水表位置 上期水量
      欠费金额 帐户余额 手机号码 短信号码 用水状态 口径`,
    menu: '查看地图 查看照片 查看表位图 用水状态 电话修改 用户查询 表井管理 数据刷新 GPS更新 取消抄表',
  },
  'dcopy/copyMeterDetailUlvasso': {
    fields: `户号 序号 户名 地址 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 上期状态 表身号 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 查看上期照片 取消抄表',
  },
  'dcopy/copyMeterDetailMostrel': {
    fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
  },
  'dcopy/copyMeterDetailDanvick': {
    fields: `户号 序号 户名 地址 铅封号 平均水量 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
  },
  'dcopy/copyMeterDetailOrsella': {
    fields: `户号 序号 户名 地址 水表位置 平均水量 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
  },
  'dcopy/copyMeterDetailWendrack': {
    edition: 'wendrack',
    fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 欠费期数 表身号 水表位置 用水状态 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 联系电话修改 水表位置修改 手工归零 取消抄表',
  },
  'dcopy/copyMeterDetailNembra': {
    fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 帐户余额 表身号 用水状态 口径`,
    menu: '查看地图 查看照片 水表位置 用水状态 强制基价 手工归零 用户查询 取消抄表',
  },
  'dcopy/copyMeterDetailDudeduvedu': {
    fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      用水状态 用水类别 水费单价 表身号 手机号码`,
    menu: '查看照片 用水状态 电话修改 手工归零 用户查询 数据刷新 取消抄表',
  },
  'dcopy/copyMeterDetailTalquin': {
    fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 欠费期数 表身号 水表位置 用水状态 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 联系电话修改 水表位置修改 取消抄表',
  },
  'dcopy/copyMeterDetailKorvel': {
    edition: 'korvel',
    fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 帐户余额 表身号 预估水费 水表位置 用水状态`,
    menu: `查看地图 查看照片 水表位置 用水状态 短信号码修改 联系电话修改 表身号修改 填写地址
      用户查询 取消抄表`,
  },
  'dcopy/copyMeterDetailFerrant': {
    fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 帐户余额 表身号 用水状态 口径`,
    menu: '查看地图 查看照片 用水状态 手工归零 用户查询 取消抄表',
  },
  'dcopy/copyMeterDetailBrodmere': {
    fields: `户号 序号 户名 地址 上期抄表日 口径 上期水量 欠费金额 欠费期数 手机号码 表身号
      用户状态 用水状态`,
    menu: '查看地图 查看照片 用水状态 电话修改 本期备注修改 联系电话修改 用户查询 取消抄表',
  },
  'dcopy/copyMeterDetailMyrthal': {
    fields: `户号 序号 户名 地址 欠费金额 帐户余额 上期水量
      水表位置 平均水量 手机号码 用水状态 表身号 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 用户查询 表身号 数据刷新 取消抄表',
  },
  'dcopy/copyMeterDetailQuarnis': {
    fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      欠费金额 帐户余额 用水状态 用水类别 水费单价 表身号 手机号码`,
    menu: '查看地图 查看照片 用水状态 电话修改 手工归零 用户查询 数据刷新 取消抄表',
  },
  'dcopy/copyMeterDetailGandrevik': {
    fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
    menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
  },
  // Here every save brings up the next customer, who isn't read yet.
  copyMeterDetailVantrel: {
    fields: '户号 户名 地址 表身号 用水状态 上期水量 欠费金额 欠费期数 口径',
    menu: '查看地图 查看照片 用水状态 电话修改 手工归零',
  },
}

const customer = '0102003311'
const words = (text: string) => text.split(/\s+/)

async function open(page: Page, path: string, edition?: string) {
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

test.beforeEach(async ({ page }) => {
  await openApp(page, '青石巷片区二册')
})

for (const [path, { edition, fields, menu }] of Object.entries(screens)) {
  test(`${path} shows its fields and menu, and saves a reading`, async ({ page }) => {
    await open(page, path, edition)
    const record = reading(page)
    await expect(record.locator('.fields .label')).toHaveText(words(fields))

    const previous = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
    const degree = String(Number(previous[0][0]) + 20)
    await record.getByLabel(/^本期/).fill(degree)
    await record.getByRole('button', { name: '保存' }).tap()
    await expect(page.getByText('抄表成功')).toBeVisible()
    const stored = 'select thisTO, byyl, finished from tb_task where clientId = ?'
    expect(await sql(page, stored, customer)).toEqual([[degree, 20, 1]])

    await tap(page, '菜单')
    await expect(page.locator('.side-menu button')).toHaveText(words(menu))
  })
}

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

test('Lantero marks on the map where a meter is', async ({ page, servers }) => {
  await open(page, 'dcopy/copyMeterDetailLantero')
  await page.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: 'GPS更新' }).tap()
  const map = page.frameLocator('iframe')
  await map.locator('.leaflet-container').tap({ position: { x: 200, y: 300 } })
  await map.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('数据提交成功')).toBeVisible()

  const [{ body }] = await servers.received('userInfo/updClientInfo')
  expect(body).toMatchObject({ clientId: customer, fieldName: 'gpspoint', oldValue: '' })
  expect(body.newValue).toMatch(/^\d+\.\d+,\d+\.\d+$/)
  const stored = 'select gpspoint from tb_task where clientId = ?'
  expect(await sql(page, stored, customer)).toEqual([[body.newValue]])
})

test('Nembra forces the base price and asks the fee of a saved reading', async ({
  page,
  servers,
}) => {
  await open(page, 'dcopy/copyMeterDetailNembra')
  await page.getByRole('button', { name: '费用信息' }).tap()
  await expect(page.getByText('请先保存抄表数据')).toBeVisible()
  await page.getByLabel('本期行至').fill('100000')
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('未上传', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '拍照' })).toBeHidden()
  await page.getByRole('button', { name: '费用信息' }).tap()
  await expect(page.getByText(/本期水费：\d+\.\d\d/)).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).tap()

  await tap(page, '菜单')
  await page.getByRole('button', { name: '强制基价' }).tap()
  await tap(page, '是')
  await expect(page.getByText('数据提交成功')).toBeVisible()
  const [{ body }] = await servers.received('userInfo/updClientInfo')
  expect(body).toMatchObject({ clientId: customer, fieldName: '强制基价', newValue: '1' })
})

test('Dudeduvedu sends how a meter was read, and previews the notice', async ({
  page,
  servers,
}) => {
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await open(page, 'dcopy/copyMeterDetailDudeduvedu')
  const [[preTo]] = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
  const degree = String(Number(preTo) + 9)
  await page.getByRole('radio', { name: '用户自报' }).tap()
  await page.getByLabel('本期指数').fill(degree)
  await expect(page.getByText(/^¥\d/)).toBeVisible()
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('已上传')).toBeVisible()
  const [{ body }] = await servers.received('copy/uploadCopyData')
  expect(body.param).toMatchObject([{ clientId: customer, thisTo: degree, checkManner: '3' }])

  await page.getByRole('button', { name: '打印通知单' }).tap()
  await expect(screen(page, '小票打印预览')).toBeVisible()
  await expect(page.getByText(degree, { exact: true })).toBeVisible()
})

test('Ferrant keeps where a meter is once a point is picked, not when the reader turns away', async ({
  page,
  servers,
}) => {
  await open(page, 'dcopy/copyMeterDetailFerrant')
  const point = 'select gpspoint, basicgpspoint from tb_task where clientId = ?'
  const before = await sql(page, point, customer)
  const address = page.getByRole('button', { name: /地址$/ })
  await address.tap()
  const map = page.frameLocator('iframe')
  await map.locator('.leaflet-container').waitFor()
  await tap(screen(page, '水表位置'), '返回')
  expect(await sql(page, point, customer)).toEqual(before)

  await address.tap()
  await map.locator('.leaflet-container').tap({ position: { x: 200, y: 300 } })
  await map.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('数据提交成功')).toBeVisible()
  await expect(page.getByLabel('本期行至')).toBeVisible()
  const [{ body }, ...more] = await servers.received('userInfo/updClientInfo')
  expect(more).toHaveLength(0)
  expect(await sql(page, point, customer)).toEqual([body.newValue.split('-')])
})

test('Korvel finds a customer, estimates his fee and writes his address from the city’s names', async ({
  page,
  servers,
}) => {
  await open(page, 'dcopy/copyMeterDetailKorvel')
  await page.getByRole('button', { name: '查询户号' }).tap()
  await page.getByLabel('户号:').fill('0102003312')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.locator('.reading-page')).toContainText('0102003312')
  await page.getByLabel('本期行至').fill('99999')
  await page.getByRole('button', { name: '估算预估水费' }).tap()
  await expect(page.locator('.field', { hasText: '预估水费' })).toContainText(/\d+\.\d\d/)

  await page.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: '填写地址' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('请填写区 或 街道')).toBeVisible()
  expect(await servers.received('userInfo/updClientInfo')).toHaveLength(0)
})

test('Pirrowe reads the dial off its photo, which no reading does without', async ({ page }) => {
  await open(page, 'dcopy/copyMeterDetailPirrowe')
  const field = page.getByLabel('本期行至')
  await field.fill('99999')
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('录入抄表必须拍照')).toBeVisible()
  await field.fill('')

  await photograph(page, async () => {
    await page.getByRole('button', { name: '拍照识别' }).tap()
    await page.getByText('拍摄', { exact: true }).tap()
  })
  await expect(field).toHaveValue(/^\d+$/)
  await expect(key(page, '照片1')).toBeVisible()
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('抄表成功')).toBeVisible()
})

test('Sorveth shows the bill of a reading that the server has taken', async ({ page }) => {
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await open(page, 'dcopy/copyMeterDetailSorveth')
  const [[preTo]] = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
  await page.getByLabel('本期行至').fill(String(Number(preTo) + 20))
  await page.getByRole('button', { name: '保存' }).tap()
  const bill = dialog(page, '费用信息')
  await expect(bill).toContainText(`户号：${customer}`)
  await expect(bill).toContainText(/实用水量：20\s*本期水费金额：\d+\.\d\d/)
  await bill.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('已上传')).toBeVisible()
})

test('Sorveth: the next meter is typed while the server takes the last one', async ({
  page,
  servers,
}) => {
  await page.evaluate(() => {
    localStorage.setItem('velmora.isUploadCopyMeter', 'true')
    localStorage.setItem('velmora.isAutoCopyMeter', '"2"')
  })
  await open(page, 'dcopy/copyMeterDetailSorveth')
  const [[preTo]] = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
  const field = page.getByLabel('本期行至')
  await field.fill(String(Number(preTo) + 20))
  await servers.fail('copy/uploadCopyData', { delay: 1500 })
  await servers.fail('copy/getFeeList', { delay: 1500 })
  await page.getByRole('button', { name: '保存' }).tap()
  for (const [sign, key] of Object.entries({ 抄表数据上传中: '7', 费用加载中: '8' })) {
    await page.getByText(sign).waitFor()
    await page.keyboard.press(key)
  }
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await expect(field).toHaveValue('78')
})
