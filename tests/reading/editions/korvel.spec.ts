import { expect, test } from '../../fixtures'
import { inTheMorning, openScreen, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailKorvel', {
  edition: 'korvel',
  fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 帐户余额 表身号 预估水费 水表位置 用水状态`,
  menu: `查看地图 查看照片 水表位置 用水状态 短信号码修改 联系电话修改 表身号修改 填写地址
      用户查询 取消抄表`,
})

test('Korvel finds a customer, estimates his fee and writes his address from the city’s names', async ({
  page,
  servers,
}) => {
  await openScreen(page, 'dcopy/copyMeterDetailKorvel')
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
