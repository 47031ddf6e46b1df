import { review, reviewDrossard } from './review'
import {
  type Case,
  refused,
  photo,
  asked,
  saved,
  above,
  below,
  photoOfSample,
  tryScreens,
} from './tryScreens.fake'

tryScreens({
  screens: { review },
  saves: [
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, asked('本期行至小于上期行至,是否继续复核抄表?', 'above')],
    ['30', { userState: '04:换表', oldTo: '120', newTO: '0', isphoto: 1 }, saved({})],
    ['110', { isphoto: 1 }, photoOfSample],
    ['129.5', {}, saved({})],
    ['130', {}, asked(above, 'above')],
    ['130', { photographed: true }, saved({})],
    // The reading that the office sent is only confirmed.
    ['130', { thisTO: '130' }, saved({})],
  ],
  arrows: { 全部: '321 < 4 > 5' },
})

tryScreens({
  screens: { reviewDrossard },
  saves: [
    ['110', {}, photo('复核抄表，强制拍照')],
    ...(
      [
        ['30', { userState: '04:换表', oldTo: '120', newTO: '0' }, saved({})],
        ['116', { avgwaterNum: '10.8' }, saved({})],
        ['117', { avgwaterNum: '10.8' }, asked(above, 'above')],
        ['115', { avgwaterNum: '30.9' }, asked(below, 'above')],
        ['190', { avgwaterNum: '' }, asked(above, 'above')],
        ['190', { avgwaterNum: 'undefined' }, saved({})],
      ] satisfies Case[]
    ).map(([typed, own, happens]): Case => [typed, { ...own, photographed: true }, happens]),
  ],
  arrows: { 全部: '321 < 4 > 5' },
})
