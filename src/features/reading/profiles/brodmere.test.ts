import { brodmere } from './brodmere'
import { asked, saved, commonCases, alsoBackToRead, tryScreens } from './tryScreens.fake'

const from30 = (words: string) => asked(`本期水量大于30吨！${words}，是否继续抄表？`)

tryScreens({
  screens: { brodmere },
  saves: [
    ...commonCases,
    ['129', { avgwaterNum: 1 }, saved({ byyl: 29, sfje: '72.50' })],
    ['130', { avgwaterNum: 25 }, from30('超过平均水量的120%')],
    ['130', { avgwaterNum: 60 }, from30('低于平均水量的50%')],
    ['130', { avgwaterNum: 'undefined' }, saved({ byyl: 30, sfje: '75.00' })],
  ],
  arrows: alsoBackToRead,
})
