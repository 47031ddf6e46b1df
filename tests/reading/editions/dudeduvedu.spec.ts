import { expect, test } from '../../fixtures'
import { sql } from '../../phoneDatabase'
import { screen } from '../../steps'
import { customer, inTheMorning, openScreen, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailDudeduvedu', {
  fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      用水状态 用水类别 水费单价 表身号 手机号码`,
  menu: '查看照片 用水状态 电话修改 手工归零 用户查询 数据刷新 取消抄表',
})

test('Dudeduvedu sends how a meter was read, and previews the notice', async ({
  page,
  servers,
}) => {
  await page.evaluate(() => localStorage.setItem('velmora.isUploadCopyMeter', 'true'))
  await openScreen(page, 'dcopy/copyMeterDetailDudeduvedu')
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
