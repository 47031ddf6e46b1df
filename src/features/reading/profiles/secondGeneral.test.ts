import { secondGeneral } from './secondGeneral'
import {
  refused,
  photo,
  asked,
  saved,
  photoOfSample,
  everybody,
  tryScreens,
} from './tryScreens.fake'

tryScreens({
  screens: { secondGeneral },
  saves: [
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, refused('本期行至小于上期行至不予保存！')],
    ['220', { avgwaterNum: 60 }, asked('抄表水量大于一倍平均水量！是否继续抄表？')],
    ['150', { avgwaterNum: 10 }, saved({ byyl: 50, waterSupplement: 0 })],
    ['110', { isphoto: 1 }, photoOfSample],
    ['110', { waterState: '07:表坏' }, photo('用水状态异常，需强制拍照')],
    // A new meter passes the same checks as the others.
    ['30', { userState: '04:换表', oldTo: '120', newTO: '0', isphoto: 1 }, photoOfSample],
    [
      '30',
      { userState: '04:换表', oldTo: '120', newTO: '0' },
      saved({ byyl: 50, waterSupplement: 0 }),
    ],
  ],
  arrows: { 全部: everybody },
})
