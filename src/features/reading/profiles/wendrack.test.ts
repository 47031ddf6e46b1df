import { wendrack } from './wendrack'
import { talquin } from './talquin'
import {
  type Case,
  asked,
  saved,
  aboveMaximum,
  above,
  below,
  commonCases,
  everybody,
  tryScreens,
} from './tryScreens.fake'

const maximumAndAverage: Case[] = [
  ...commonCases,
  ['1000', { maxRead: '999' }, aboveMaximum],
  ['999', { maxRead: '999' }, saved({ byyl: 899, sfje: '2247.50' })],
  ['131', { avgwaterNum: 20 }, asked(above)],
  ['130', { avgwaterNum: 20 }, saved({ byyl: 30, sfje: '75.00' })],
  ['125', { avgwaterNum: 60 }, asked(below)],
  ['119', { avgwaterNum: 60, lastWaterNum: 1 }, saved({ byyl: 19, sfje: '47.50' })],
  ['119', { waterPrice: '2.945' }, saved({ byyl: 19, sfje: '55.96' })],
  ['119', { waterPrice: 'undefined' }, saved({ byyl: 19, sfje: '' })],
]

tryScreens({
  screens: { wendrack, talquin },
  saves: maximumAndAverage,
  arrows: { 未抄: everybody, 已抄: everybody },
})
