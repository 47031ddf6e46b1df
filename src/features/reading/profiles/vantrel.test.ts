import { vantrel } from './vantrel'
import { refused, saved, lower, aboveMaximum, photoOfSample, tryScreens } from './tryScreens.fake'

tryScreens({
  screens: { vantrel },
  saves: [
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, lower],
    // The server's mark counts, not the word of the customer's state.
    ['30', { userState: '04:换表' }, lower],
    ['30', { state: '1', oldTo: '120', newTO: '0', isphoto: 1 }, saved({ byyl: 50 })],
    ['130', { userState: '05:归零', oldTo: '120', newTO: '90' }, saved({ byyl: 60 })],
    ['1000', { maxRead: '999' }, aboveMaximum],
    ['110', { isphoto: 1 }, photoOfSample],
    ['5000', { lastWaterNum: 1, avgwaterNum: 1 }, saved({ byyl: 4900 })],
  ],
  arrows: { 未抄: '321 < 4 > 5', 已抄: '321 < 4 > 5' },
})
