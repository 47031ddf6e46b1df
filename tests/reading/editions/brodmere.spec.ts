import { test } from '../../fixtures'
import { inTheMorning, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailBrodmere', {
  fields: `户号 序号 户名 地址 上期抄表日 口径 上期水量 欠费金额 欠费期数 手机号码 表身号
      用户状态 用水状态`,
  menu: '查看地图 查看照片 用水状态 电话修改 本期备注修改 联系电话修改 用户查询 取消抄表',
})
