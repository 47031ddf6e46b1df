import { pirrowe } from './pirrowe'
import { type Case, refused, asked, saved, lower, everybody, tryScreens } from './tryScreens.fake'

const muchForItsType = asked('本期水量大于上限！是否继续抄表?')

tryScreens({
  screens: { pirrowe },
  saves: [
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, refused('录入抄表必须拍照')],
    ...(
      [
        ['99', {}, lower],
        [
          '30',
          { userState: '04:换表', oldTo: '120', newTO: '0' },
          saved({ byyl: 50, sfje: '125.00' }),
        ],
        ['149', { bnhs: 1, lastWaterNum: 10 }, saved({ byyl: 49, sfje: '122.50' })],
        ['150', { bnhs: 1, lastWaterNum: 10 }, muchForItsType],
        ['199', { bnhs: 2, lastWaterNum: 10 }, saved({ byyl: 99, sfje: '247.50' })],
        ['200', { bnhs: 2, lastWaterNum: 10 }, muchForItsType],
        ['102', { bnhs: 3, lastWaterNum: 0 }, muchForItsType],
        ['400', { bnhs: 3 }, saved({ byyl: 300, sfje: '750.00' })],
        // Without a bound of his own the reader must stand at the meter: he is at 110.1,25.2.
        ['400', { bnhs: 4 }, refused('请选获取当前位置')],
        ['400', { bnhs: 4, basicgpspoint: 'undefined' }, refused('您已超出抄表范围')],
        ['400', { bnhs: 4, basicgpspoint: '110.1,25.21' }, refused('您已超出抄表范围')],
        ['400', { bnhs: 4, basicgpspoint: '110.1,25.2001' }, saved({ byyl: 300, sfje: '750.00' })],
      ] satisfies Case[]
    ).map(([typed, own, happens]): Case => [typed, { ...own, photographed: true }, happens]),
  ],
  arrows: { 未抄: '3 < 4 > 5', 已抄: '21 < 4 > 67', 全部: everybody },
})
