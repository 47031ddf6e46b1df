import { reread } from './reread'
import {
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
  screens: { reread },
  saves: [
    ...commonCases,
    ['301', { waterType: 'C01:居民生活用水' }, photoAbove200],
    ['1101', { waterType: 'O01:特种行业用水' }, saved({ byyl: 1001, sfje: '2502.50' })],
    ['110', { waterState: '2:估抄' }, photoOfEstimate],
    ['131', { lastWaterNum: 20 }, asked(above)],
    ['130', { lastWaterNum: '20,1,1' }, saved({ byyl: 30, sfje: '75.00' })],
    ['114', { lastWaterNum: 30 }, asked(below)],
    ['109', { lastWaterNum: 4 }, saved({ byyl: 9, sfje: '22.50' })],
  ],
  arrows: { 未抄: '3 < 4 > 5', 全部: everybody },
})
