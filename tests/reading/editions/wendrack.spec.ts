import { test } from '../../fixtures'
import { inTheMorning, tryScreen } from './tryScreen'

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
