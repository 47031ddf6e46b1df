import { dudeduvedu } from './dudeduvedu'
import {
  refused,
  asked,
  saved,
  lower,
  periodicCheck,
  above,
  below,
  photoOfSample,
  photoOfEstimate,
  everybody,
  tryScreens,
} from './tryScreens.fake'

tryScreens({
  screens: { dudeduvedu },
  saves: [
    ['110', { cycleFlag: '1', cycleFinish: '1' }, refused(periodicCheck)],
    ['110', { cycleFlag: '1', cycleFinish: '2' }, saved({ byyl: 10, sfje: '25.00' })],
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, lower],
    ['112.5', {}, saved({ byyl: 12, sfje: '30.00' })],
    // Whatever the reading: the reader learns that the meter is a new one.
    ['30', { userState: '04:换表', isphoto: 1 }, asked('该用户为换表用户首次抄表')],
    [
      '130',
      { waterState: '3:换表', oldTo: '120', newTO: '90' },
      saved({ byyl: 60, sfje: '150.00' }),
    ],
    ['110', { isphoto: 1 }, photoOfSample],
    ['110', { waterState: '2:估抄' }, photoOfEstimate],
    ['1101', { waterType: 'C01:居民生活用水' }, saved({ byyl: 1001, sfje: '2502.50' })],
    ['119', { lastWaterNum: '12,15,20' }, asked(above, 'above')],
    ['114', { lastWaterNum: 30 }, asked(below, 'below')],
  ],
  arrows: { 未抄: everybody, 已抄: '21 < 4 > 67' },
})
