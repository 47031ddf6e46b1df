import { lantero } from './lantero'
import {
  refused,
  photo,
  asked,
  saved,
  above,
  below,
  photoOfEstimate,
  photoAbove200,
  commonCases,
  everybody,
  tryScreens,
} from './tryScreens.fake'

tryScreens({
  screens: { lantero },
  saves: [
    ...commonCases,
    ['301', { waterType: 'C01:居民生活用水' }, photoAbove200],
    ['1100', { waterType: 'O01:特种行业用水' }, saved({ byyl: 1000, sfje: '2500.00' })],
    ['1101', { waterType: 'O01:特种行业用水' }, photo('水量大于1000，需强制拍照')],
    ['110', { waterState: '2:估抄' }, photoOfEstimate],
    ['131', { waterState: '2:估抄', lastWaterNum: 20, photographed: true }, asked(above)],
    ['130', { lastWaterNum: 20 }, saved({ byyl: 30, sfje: '75.00' })],
    ['114', { lastWaterNum: 30 }, asked(below)],
    ['110', { lastWaterNum: 0 }, asked(above)],
    ['119', { lastWaterNum: '12,15,18' }, saved({ byyl: 19, sfje: '47.50' })],
    ['110', { unsentOf: '2026-02-28' }, refused('检测出有历史抄表数据未上传，请先上传再抄表！')],
    ['110', { unsentOf: '2026-03-01' }, saved({ byyl: 10, sfje: '25.00' })],
  ],
  arrows: { 未抄: '3 < 4 > 5', 已抄: '21 < 4 > 67', 全部: everybody },
})
