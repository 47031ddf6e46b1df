import { expect, test } from '../../fixtures'
import { dialog, photograph, reading, tap } from '../../steps'
import { inTheMorning, openScreen, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailBrodmere', {
  fields: `户号 序号 户名 地址 上期抄表日 口径 上期水量 欠费金额 欠费期数 手机号码 表身号
      用户状态 用水状态`,
  menu: '查看地图 查看照片 用水状态 电话修改 本期备注修改 联系电话修改 用户查询 取消抄表',
})

test('the cursor is where the reader goes on typing', async ({ page }) => {
  await openScreen(page, 'dcopy/copyMeterDetailBrodmere')
  const record = reading(page)
  const memo = record.getByLabel('本期备注')
  const figure = record.getByLabel('本期行至')
  await expect(figure).toBeFocused()
  await photograph(page, () => tap(record, '拍照'))
  await tap(dialog(page, '保存'), '保存')
  await expect(figure).toBeFocused()

  await memo.tap()
  await photograph(page, () => tap(record, '添加照片'))
  await tap(dialog(page, '保存'), '保存')
  await expect(memo).toBeFocused()

  await tap(record, '修改用水状态')
  await dialog(page).getByText('正常').tap()
  await expect(figure).toBeFocused()
})
