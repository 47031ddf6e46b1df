import { nembra } from './nembra'
import { sorveth } from './sorveth'
import { ferrant } from './ferrant'
import {
  type Case,
  refused,
  asked,
  saved,
  lower,
  above,
  photoOfSample,
  tryScreens,
} from './tryScreens.fake'

const onlyNotLower: Case[] = [
  ['', {}, refused('请输入本期行至！')],
  ['99', {}, lower],
  [
    '5000',
    { maxRead: '999', isphoto: 1, lastWaterNum: 1, avgwaterNum: 1 },
    saved({ byyl: 4900, sfje: '12250.00', ycbz: 0, waterSupplement: 0 }),
  ],
  ['120', { supplement: '5' }, saved({ byyl: 25, sfje: '62.50', ycbz: 0, waterSupplement: 5 })],
  [
    '30',
    { userState: '05:归零', oldTo: '120', newTO: '0', supplement: '5' },
    saved({ byyl: 50, sfje: '125.00', ycbz: 0, waterSupplement: 5 }),
  ],
]

const byHousehold = asked('一户一表用户超过40方水量判定异常水量，是否继续抄表？')
const byThird = asked('用户超过上期水量的30%判定异常水量，是否继续抄表？')

const tabByTab = { 未抄: '3 < 4 > 5', 已抄未上传: '2 < 4 > 6', 全部: '1 < 4 > 7' }

tryScreens({
  screens: { nembra },
  saves: onlyNotLower,
  arrows: {
    未抄: '321 < 4 > 5',
    已抄未上传: '2 < 4 > 6',
    已抄已上传: '1 < 4 > 7',
  },
})

tryScreens({
  screens: { sorveth },
  saves: onlyNotLower,
  arrows: tabByTab,
})

tryScreens({
  screens: { ferrant },
  saves: [
    ...onlyNotLower.slice(0, 2),
    ...onlyNotLower.slice(-1),
    ['110', { isphoto: 1 }, photoOfSample],
    ['113', { lastWaterNum: 10 }, saved({ byyl: 13, sfje: '32.50', ycbz: 0, waterSupplement: 0 })],
    ['114', { lastWaterNum: 10 }, byThird],
    ['109', { lastWaterNum: 6 }, byThird],
    ['110', { lastWaterNum: 6 }, asked(above)],
    ['141', { waterType: '2:一户一表', lastWaterNum: 30 }, byHousehold],
    [
      '140',
      { waterType: '2:一户一表', lastWaterNum: 30 },
      saved({ byyl: 40, sfje: '100.00', ycbz: 0, waterSupplement: 0 }),
    ],
  ],
  arrows: tabByTab,
})
