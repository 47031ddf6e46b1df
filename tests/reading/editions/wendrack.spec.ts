import { expect, test } from '../../fixtures'
import { sql } from '../../phoneDatabase'
import { dialog, reading, tap } from '../../steps'
import { customer, inTheMorning, openScreen, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailWendrack', {
  edition: 'wendrack',
  fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 欠费期数 表身号 水表位置 用水状态 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 联系电话修改 水表位置修改 手工归零 取消抄表',
})

tryScreen('dcopy/copyMeterDetailTalquin', {
  fields: `户号 序号 户名 地址 手机号码 上期水量
      欠费金额 欠费期数 表身号 水表位置 用水状态 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 联系电话修改 水表位置修改 取消抄表',
})

test('a meter is set to zero by digits alone, and goes on from there', async ({ page }) => {
  await openScreen(page, 'dcopy/copyMeterDetailWendrack')
  await tap(page, '菜单')
  await tap(page, '手工归零')
  await expect(dialog(page).getByLabel('旧表行至')).toBeFocused()
  const typed = { 旧表行至: '90a012.5-', 新表行至: '-3' }
  for (const [label, keys] of Object.entries(typed))
    await dialog(page).getByLabel(label).pressSequentially(keys)
  await tap(dialog(page), '确定')
  await expect(page.getByText('数据提交成功')).toBeVisible()
  const columns = 'select oldTo, newTO, changewater, userState from tb_task where clientId = ?'
  expect(await sql(page, columns, customer)).toEqual([['90012', '3', '90009', '05:归零']])
})

test('where the old meter ended stands there already, until another reading is typed', async ({
  page,
  servers,
}) => {
  const lastReadings = await sql(page, 'select preTo from tb_task where clientId = ?', customer)
  for (const [clientId, typed] of [
    [customer, ''],
    ['0102003312', '90012'],
  ]) {
    await page.goto(
      `/#/pages/business/copyMeter/copyMeterDetail?clientId=${clientId}&sheetNo=010204`,
    )
    await expect(reading(page)).toContainText(clientId)
    await tap(page, '菜单')
    await tap(page, '归零')
    await dialog(page).getByLabel('旧表行至').tap()
    await page.keyboard.type(typed)
    await tap(dialog(page), '确定')
    await expect(dialog(page)).toBeHidden()
  }
  const zeroed = await servers.received('manualZero')
  expect(zeroed.map(({ body }: { body: { oldTo: string } }) => body.oldTo)).toEqual([
    lastReadings[0][0],
    '90012',
  ])
})
