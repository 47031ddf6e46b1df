import { test } from '../../fixtures'
import { inTheMorning, tryScreen } from './tryScreen'

test.beforeEach(inTheMorning)

tryScreen('dcopy/copyMeterDetailUlvasso', {
  fields: `户号 序号 户名 地址 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 上期状态 表身号 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 查看上期照片 取消抄表',
})

tryScreen('dcopy/copyMeterDetailMostrel', {
  fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
})

tryScreen('dcopy/copyMeterDetailDanvick', {
  fields: `户号 序号 户名 地址 铅封号 平均水量 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
})

tryScreen('dcopy/copyMeterDetailOrsella', {
  fields: `户号 序号 户名 地址 水表位置 平均水量 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
})

tryScreen('dcopy/copyMeterDetailMyrthal', {
  fields: `户号 序号 户名 地址 欠费金额 帐户余额 上期水量
      水表位置 平均水量 手机号码 用水状态 表身号 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 用户查询 表身号 数据刷新 取消抄表',
})

tryScreen('dcopy/copyMeterDetailQuarnis', {
  fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      欠费金额 帐户余额 用水状态 用水类别 水费单价 表身号 手机号码`,
  menu: '查看地图 查看照片 用水状态 电话修改 手工归零 用户查询 数据刷新 取消抄表',
})

tryScreen('dcopy/copyMeterDetailGandrevik', {
  fields: `户号 序号 户名 地址 平均水量 水表位置 上期水量
      欠费金额 帐户余额 手机号码 用水状态 表身号 口径`,
  menu: '查看地图 查看照片 用水状态 电话修改 用户查询 数据刷新 取消抄表',
})
