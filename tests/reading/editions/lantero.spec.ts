import { expect, test } from '../../fixtures'
import { sql } from '../../phoneDatabase'
import { customer, inTheMorning, openScreen, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailLantero', {
  edition: 'lantero',
  fields: `户号 序号 户名 地址 表身号 水表位置 上期水量
      欠费金额 帐户余额 手机号码 短信号码 用水状态 口径`,
  menu: '查看地图 查看照片 查看表位图 用水状态 电话修改 用户查询 表井管理 数据刷新 GPS更新 取消抄表',
})

test('Lantero marks on the map where a meter is', async ({ page, servers }) => {
  await openScreen(page, 'dcopy/copyMeterDetailLantero')
  await page.getByRole('button', { name: '菜单' }).tap()
  await page.getByRole('button', { name: 'GPS更新' }).tap()
  const map = page.frameLocator('iframe')
  const done = map.getByRole('button', { name: '确定' })
  // What has just come up takes no tap that was meant for the page below.
  await expect(async () => {
    await map.locator('.leaflet-container').tap({ position: { x: 200, y: 300 } })
    await expect(done).toBeEnabled({ timeout: 500 })
  }).toPass()
  await done.tap()
  await expect(page.getByText('数据提交成功')).toBeVisible()

  const [{ body }] = await servers.received('userInfo/updClientInfo')
  expect(body).toMatchObject({ clientId: customer, fieldName: 'gpspoint', oldValue: '' })
  expect(body.newValue).toMatch(/^\d+\.\d+,\d+\.\d+$/)
  const stored = 'select gpspoint from tb_task where clientId = ?'
  expect(await sql(page, stored, customer)).toEqual([[body.newValue]])
})
