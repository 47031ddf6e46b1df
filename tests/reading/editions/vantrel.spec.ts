import { test } from '../../fixtures'
import { inTheMorning, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

// Here every save brings up the next customer, who isn't read yet.
tryScreen('copyMeterDetailVantrel', {
  fields: '户号 户名 地址 表身号 用水状态 上期水量 欠费金额 欠费期数 口径',
  menu: '查看地图 查看照片 用水状态 电话修改 手工归零',
})
