import type { Page } from '@playwright/test'
import { expect, test } from './fixtures'
import { sql } from './phoneDatabase'
import { downloadBooks, downloadCodes, signIn } from './steps'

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
}

const customer = '0102003311'
const words = (text: string) => text.split(/\s+/)

async function open(page: Page, path: string, edition?: string) {
  if (!edition) {
    return page.goto(`/#/pages/data/${path}?clientId=${customer}&sheetNo=010204&tabtext=未抄`)
  }
  await page.goto(`/?edition=${edition}&on=queryClientId#/pages/data/copyMeterInformation`)
  await page.getByText('请选择查询条件').tap()
  await page.getByPlaceholder('请输入户号').fill(customer)
  await page.getByRole('button', { name: '搜索' }).tap()
  await expect(page).toHaveURL(new RegExp(path))
}

test.beforeEach(async ({ page }) => {
  await signIn(page)
  await downloadCodes(page)
  await downloadBooks(page, '青石巷片区二册')
})

for (const [path, { edition, fields, menu }] of Object.entries(screens)) {
  test(`${path} shows its fields and menu, and saves a reading`, async ({ page }) => {
    await open(page, path, edition)
    const screen = page.locator('.reading-page').filter({ visible: true })
    await expect(screen.locator('.fields .label')).toHaveText(words(fields))

    const previous = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
    const reading = String(Number(previous[0][0]) + 20)
    await screen.getByLabel('本期行至').fill(reading)
    await screen.getByRole('button', { name: '保存' }).tap()
    await expect(page.getByText('抄表成功')).toBeVisible()
    const stored = 'select thisTO, byyl, finished from tb_task where clientId = ?'
    expect(await sql(page, stored, customer)).toEqual([[reading, 20, 1]])

    await page.getByRole('button', { name: '菜单' }).last().tap()
    await expect(page.locator('.side-menu button')).toHaveText(words(menu))
  })
}
