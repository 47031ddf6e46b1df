import { korvel } from './korvel'
import {
  refused,
  asked,
  saved,
  lower,
  photoOfSample,
  everybody,
  tryScreens,
} from './tryScreens.fake'

const odd = (word: string) => asked(`实用水量${word}于上期水量的30%，建议拍照，是否继续抄表？`)

tryScreens({
  screens: { korvel },
  saves: [
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, lower],
    ['30', { userState: '04:换表', oldTo: '120', newTO: '0' }, saved({ byyl: 50, sfje: '' })],
    ['80', { waterState: '15:倒流', isphoto: 1 }, saved({ byyl: 20, sfje: '' })],
    // Built in backwards, it runs through 0 to its maximum.
    ['80', { waterState: '14:倒装', maxRead: '999' }, saved({ byyl: 20, sfje: '' })],
    ['990', { waterState: '14:倒装', preTo: '5', maxRead: '999' }, saved({ byyl: 14, sfje: '' })],
    ['110', { isphoto: 1 }, photoOfSample],
    ['110', { lastWaterNum: '9,9,0' }, asked('上期水量等于0吨，本期大于等于10！是否继续抄表？')],
    ['200', { lastWaterNum: '9,9,10' }, saved({ byyl: 100, sfje: '' })],
    ['125', { lastWaterNum: '9,9,19', asksOdd: true }, odd('大')],
    ['125', { lastWaterNum: '9,9,20', asksOdd: true }, saved({ byyl: 25, sfje: '' })],
    ['120', { lastWaterNum: '9,9,70', asksOdd: true }, odd('小')],
    ['119', { lastWaterNum: '9,9,70', asksOdd: true }, saved({ byyl: 19, sfje: '' })],
  ],
  arrows: { 未抄: everybody, 已抄: everybody },
})
