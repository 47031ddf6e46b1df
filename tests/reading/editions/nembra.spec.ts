import { expect, test } from '../../fixtures'
import { sql } from '../../phoneDatabase'
import { dialog, screen, tap } from '../../steps'
import { customer, inTheMorning, openScreen, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailNembra', {
  fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 帐户余额 表身号 用水状态 口径`,
  menu: '查看地图 查看照片 水表位置 用水状态 强制基价 手工归零 用户查询 取消抄表',
})

tryScreen('dcopy/copyMeterDetailFerrant', {
  fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 帐户余额 表身号 用水状态 口径`,
  menu: '查看地图 查看照片 用水状态 手工归零 用户查询 取消抄表',
})

test('Nembra forces the base price and asks the fee of a saved reading', async ({
  page,
  servers,
}) => {
  await openScreen(page, 'dcopy/copyMeterDetailNembra')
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

test('Ferrant keeps where a meter is once a point is picked, not when the reader turns away', async ({
  page,
  servers,
}) => {
  await openScreen(page, 'dcopy/copyMeterDetailFerrant')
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

test('Sorveth shows the bill of a reading that the server has taken', async ({ page }) => {
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await openScreen(page, 'dcopy/copyMeterDetailSorveth')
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
  await openScreen(page, 'dcopy/copyMeterDetailSorveth')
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
