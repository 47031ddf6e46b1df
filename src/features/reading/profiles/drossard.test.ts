import { drossard } from './drossard'
import { refused, photo, asked, saved, photoOfSample, tryScreens } from './tryScreens.fake'

const kept = (byyl: number, waterSupplement = 0) =>
  saved({ byyl, waterSupplement, extrateFee: '0', ycbz: 0, basicgpspoint: '110.1,25.2' })
const photoOutside = (usage: number, words: string) =>
  photo(`本期水量：${usage}; 本期水量${words},需强制拍照,是否继续抄表？`)

tryScreens({
  screens: { drossard },
  saves: [
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, asked('本期水量：-1; 本期行至小于上期行至,是否继续抄表?', 'above')],
    ['30', { userState: '04:换表', oldTo: '120', newTO: '0', isphoto: 1 }, kept(50)],
    ['110', { isphoto: 1 }, photoOfSample],
    ['110', { waterState: '7:表坏' }, photo('用水状态异常，请拍照，录入原因备注')],
    ['110', { waterState: '7:表坏', preMemoInfo: '表坏' }, kept(10)],
    ['111', { avgwaterNum: 4 }, photoOutside(11, '大于上限')],
    ['114', { avgwaterNum: '30.9' }, photoOutside(14, '小于异常下限')],
    ['115', { avgwaterNum: 30 }, kept(15)],
    ['110', { avgwaterNum: 4 }, kept(10)],
    ['111', { avgwaterNum: 4, photographed: true, supplement: '2' }, kept(13, 2)],
  ],
  arrows: { 全部: '321 < 4 > 5' },
})
