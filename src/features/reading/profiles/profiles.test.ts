import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { dictionary, findEntry } from '@/common/dictionary'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, deleteSql, insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { setUsertype } from '../actions/changeCustomer'
import { phone } from '../phone/services.fake'
import { noCodes, type ReadingColumn, type ReadingTable, type TaskRow } from '../row'
import { ReadingSession } from '../session'
import { typedNumber } from '../rules/typedText'
import { sentColumns, uploadForms } from '../upload/sentRecord'
import { columnsToWrite, type Reading } from '../rules/savedColumns'
import { brodmere } from './brodmere'
import { copyMeterDetail } from './copyMeterDetail'
import { danvick } from './danvick'
import { drossard } from './drossard'
import { dudeduvedu } from './dudeduvedu'
import { ferrant } from './ferrant'
import { gandrevik } from './gandrevik'
import { korvel } from './korvel'
import { lantero } from './lantero'
import { meterDetail } from './meterDetail'
import { mostrel } from './mostrel'
import { myrthal } from './myrthal'
import { nembra } from './nembra'
import { orsella } from './orsella'
import { pirrowe } from './pirrowe'
import { quarnis } from './quarnis'
import { reread } from './reread'
import { review, reviewDrossard } from './review'
import { secondGeneral } from './secondGeneral'
import { sorveth } from './sorveth'
import { talquin } from './talquin'
import { ulvasso } from './ulvasso'
import { vantrel } from './vantrel'
import { wendrack } from './wendrack'

const profiles = {
  brodmere,
  danvick,
  drossard,
  dudeduvedu,
  ferrant,
  gandrevik,
  korvel,
  lantero,
  mostrel,
  myrthal,
  nembra,
  orsella,
  pirrowe,
  quarnis,
  reread,
  review,
  reviewDrossard,
  secondGeneral,
  sorveth,
  talquin,
  ulvasso,
  vantrel,
  wendrack,
}
type Name = keyof typeof profiles
const readingTables = ['tb_task', 'tb_task_fh', 'tb_task_fc'] as const satisfies ReadingTable[]

type Columns = Partial<Record<ReadingColumn, string | number>>

/** The customer where he differs from the usual one, and what goes with him. */
type Customer = Columns & {
  photographed?: boolean
  supplement?: string
  /** A neighbour's reading of that day still waits for the server. */
  unsentOf?: string
  /** The reader wants to be asked about odd usages. */
  asksOdd?: boolean
}
const usualCustomer = {
  clientId: 'A1',
  sheetNo: 'S1',
  copyNo: 1,
  preTo: '100',
  waterPrice: '2.5',
  userState: '01:正常',
  waterState: '01:正常',
  waterType: 'C02:非居民用水',
  finished: 0,
  isupload: 0,
} satisfies Columns

/** What the reader meets when he saves. */
type Happens = Record<string, unknown>
const refused = (text: string): Happens => ({ refused: text })
const photo = (text: string): Happens => ({ photo: text })
const asked = (text: string, sound?: 'above' | 'below'): Happens => ({ asked: text, sound })
/** Saved, with these columns beside the ones that every screen writes. */
const saved = (columns: Columns): Happens => columns
const alwaysWritten = 'thisTO memoInfo thisCopyDate thiswaterfee PhotoFile finished gpspoint'.split(
  ' ',
)

type Case = [typed: string, customer: Customer, happens: Happens]

const lower = refused('您输入的本期行至小于上期 有误 请确认！')
const aboveMaximum = refused('输入的行至大于最大读数，有误 请确认！')
const periodicCheck = '/pages/business/cycleMeter/cycleDetail'
const above = '本期水量大于上限！是否继续抄表？'
const below = '本期水量小于下限！是否继续抄表？'
const photoOfSample = photo('拍照比例用户，需强制拍照')
const photoOfEstimate = photo('估抄，需强制拍照')
const photoAbove200 = photo('水量大于200，需强制拍照')

const commonCases: Case[] = [
  ['', {}, refused('请输入本期行至！')],
  ['99', {}, lower],
  ['110.9', {}, saved({ byyl: 10, sfje: '25.00' })],
  // A new meter that reads lower is asked nothing more.
  [
    '30',
    { userState: '04:换表', oldTo: '120', newTO: '0', isphoto: 1, lastWaterNum: '1,1,1' },
    saved({ byyl: 50, sfje: '125.00' }),
  ],
  ['110', { isphoto: 1 }, photoOfSample],
  ['110', { isphoto: 1, photographed: true }, saved({ byyl: 10, sfje: '25.00' })],
]

const ulvassoCases: Case[] = [
  ...commonCases,
  ['300', { waterType: 'C01:居民生活用水' }, saved({ byyl: 200, sfje: '500.00' })],
  ['301', { waterType: 'C01:居民生活用水' }, photoAbove200],
  ['1101', { waterType: 'O01:特种行业用水' }, saved({ byyl: 1001, sfje: '2502.50' })],
  ['110', { waterState: '2:估抄' }, photoOfEstimate],
  ['109', { lastWaterNum: '1,1,1' }, saved({ byyl: 9, sfje: '22.50' })],
  ['110', { unsentOf: '2026-02-28' }, saved({ byyl: 10, sfje: '25.00' })],
]

/** These compare with the third usage; where it was left empty, with 1. */
const thirdUsage: Case[] = [
  ['130', { lastWaterNum: '12,15,20' }, saved({ byyl: 30, sfje: '75.00' })],
  ['131', { lastWaterNum: '12,15,20' }, asked(above, 'above')],
  ['114', { lastWaterNum: '12,15,30' }, asked(below, 'below')],
  ['110', { lastWaterNum: '12,15,' }, asked(above, 'above')],
  ['400', { lastWaterNum: '12,15' }, saved({ byyl: 300, sfje: '750.00' })],
  ['400', { lastWaterNum: 12 }, saved({ byyl: 300, sfje: '750.00' })],
]

/** These compare with the first usage. */
const firstUsage: Case[] = [
  ['118', { lastWaterNum: '12,15,20' }, saved({ byyl: 18, sfje: '45.00' })],
  ['119', { lastWaterNum: '12,15,20' }, asked(above, 'above')],
  ['114', { lastWaterNum: 30 }, asked(below, 'below')],
  ['400', { lastWaterNum: 'undefined' }, saved({ byyl: 300, sfje: '750.00' })],
]

const maximumAndAverage: Case[] = [
  ...commonCases,
  ['1000', { maxRead: '999' }, aboveMaximum],
  ['999', { maxRead: '999' }, saved({ byyl: 899, sfje: '2247.50' })],
  ['131', { avgwaterNum: 20 }, asked(above)],
  ['130', { avgwaterNum: 20 }, saved({ byyl: 30, sfje: '75.00' })],
  ['125', { avgwaterNum: 60 }, asked(below)],
  ['119', { avgwaterNum: 60, lastWaterNum: 1 }, saved({ byyl: 19, sfje: '47.50' })],
]

const onlyNotLower: Case[] = [
  ['', {}, refused('请输入本期行至！')],
  ['99', {}, lower],
  [
    '5000',
    { maxRead: '999', isphoto: 1, lastWaterNum: 1, avgwaterNum: 1 },
    saved({ byyl: 4900, sfje: '12250.00', ycbz: 0, waterSupplement: 0 }),
  ],
  ['120', { supplement: '5' }, saved({ byyl: 25, sfje: '62.50', ycbz: 0, waterSupplement: 5 })],
  [
    '30',
    { userState: '05:归零', oldTo: '120', newTO: '0', supplement: '5' },
    saved({ byyl: 50, sfje: '125.00', ycbz: 0, waterSupplement: 5 }),
  ],
]

const kept = (byyl: number, waterSupplement = 0) =>
  saved({ byyl, waterSupplement, extrateFee: '0', ycbz: 0, basicgpspoint: '110.1,25.2' })
const photoOutside = (usage: number, words: string) =>
  photo(`本期水量：${usage}; 本期水量${words},需强制拍照,是否继续抄表？`)
const muchForItsType = asked('本期水量大于上限！是否继续抄表?')
const odd = (word: string) => asked(`实用水量${word}于上期水量的30%，建议拍照，是否继续抄表？`)
const byHousehold = asked('一户一表用户超过40方水量判定异常水量，是否继续抄表？')
const byThird = asked('用户超过上期水量的30%判定异常水量，是否继续抄表？')
const from30 = (words: string) => asked(`本期水量大于30吨！${words}，是否继续抄表？`)

/** What happens on each screen when a reader types this reading for this customer and saves. */
const screens: Record<Name, Case[]> = {
  lantero: [
    ...commonCases,
    ['301', { waterType: 'C01:居民生活用水' }, photoAbove200],
    ['1100', { waterType: 'O01:特种行业用水' }, saved({ byyl: 1000, sfje: '2500.00' })],
    ['1101', { waterType: 'O01:特种行业用水' }, photo('水量大于1000，需强制拍照')],
    ['110', { waterState: '2:估抄' }, photoOfEstimate],
    ['131', { waterState: '2:估抄', lastWaterNum: 20, photographed: true }, asked(above)],
    ['130', { lastWaterNum: 20 }, saved({ byyl: 30, sfje: '75.00' })],
    ['114', { lastWaterNum: 30 }, asked(below)],
    ['110', { lastWaterNum: 0 }, asked(above)],
    ['119', { lastWaterNum: '12,15,18' }, saved({ byyl: 19, sfje: '47.50' })],
    ['110', { unsentOf: '2026-02-28' }, refused('检测出有历史抄表数据未上传，请先上传再抄表！')],
    ['110', { unsentOf: '2026-03-01' }, saved({ byyl: 10, sfje: '25.00' })],
  ],
  ulvasso: [...ulvassoCases, ...thirdUsage],
  mostrel: [...ulvassoCases, ...firstUsage],
  quarnis: [...ulvassoCases, ...firstUsage],
  gandrevik: [...ulvassoCases, ...firstUsage],
  myrthal: [...ulvassoCases, ...thirdUsage],
  danvick: [...ulvassoCases, ...thirdUsage],
  orsella: [...ulvassoCases, ...thirdUsage],
  wendrack: maximumAndAverage,
  talquin: maximumAndAverage,
  nembra: onlyNotLower,
  sorveth: onlyNotLower,
  ferrant: [
    ...onlyNotLower.slice(0, 2),
    ['110', { isphoto: 1 }, photoOfSample],
    ['113', { lastWaterNum: 10 }, saved({ byyl: 13, sfje: '32.50', ycbz: 0, waterSupplement: 0 })],
    ['114', { lastWaterNum: 10 }, byThird],
    ['109', { lastWaterNum: 6 }, byThird],
    ['110', { lastWaterNum: 6 }, asked(above)],
    ['141', { waterType: '2:一户一表', lastWaterNum: 30 }, byHousehold],
    [
      '140',
      { waterType: '2:一户一表', lastWaterNum: 30 },
      saved({ byyl: 40, sfje: '100.00', ycbz: 0, waterSupplement: 0 }),
    ],
  ],
  brodmere: [
    ...commonCases,
    ['129', { avgwaterNum: 1 }, saved({ byyl: 29, sfje: '72.50' })],
    ['130', { avgwaterNum: 25 }, from30('超过平均水量的120%')],
    ['130', { avgwaterNum: 60 }, from30('低于平均水量的50%')],
    ['130', { avgwaterNum: 'undefined' }, saved({ byyl: 30, sfje: '75.00' })],
  ],
  pirrowe: [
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
  korvel: [
    ['', {}, refused('请输入本期行至！')],
    ['99', {}, lower],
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
  dudeduvedu: [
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
  reread: [
    ...commonCases,
    ['301', { waterType: 'C01:居民生活用水' }, photoAbove200],
    ['1101', { waterType: 'O01:特种行业用水' }, saved({ byyl: 1001, sfje: '2502.50' })],
    ['110', { waterState: '2:估抄' }, photoOfEstimate],
    ['131', { lastWaterNum: 20 }, asked(above)],
    ['130', { lastWaterNum: '20,1,1' }, saved({ byyl: 30, sfje: '75.00' })],
    ['114', { lastWaterNum: 30 }, asked(below)],
    ['109', { lastWaterNum: 4 }, saved({ byyl: 9, sfje: '22.50' })],
  ],
  review: [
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
  reviewDrossard: [
    ['110', {}, photo('复核抄表，强制拍照')],
    ...(
      [
        ['116', { avgwaterNum: '10.8' }, saved({})],
        ['117', { avgwaterNum: '10.8' }, asked(above, 'above')],
        ['115', { avgwaterNum: '30.9' }, asked(below, 'above')],
        ['190', { avgwaterNum: '' }, asked(above, 'above')],
        ['190', { avgwaterNum: 'undefined' }, saved({})],
      ] satisfies Case[]
    ).map(([typed, own, happens]): Case => [typed, { ...own, photographed: true }, happens]),
  ],
  drossard: [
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
  secondGeneral: [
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
  vantrel: [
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
}

beforeAll(async () => {
  vi.spyOn(dictionary, 'kind').mockReturnValue([{ pan: 'copyrange', pam: '500', pav: '' } as never])
  await useMemoryDatabase()
  for (const table of readingTables) await createTable(createStatement(table))
  await createTable(createStatement('pht_record'))
})
beforeEach(() => Promise.all(readingTables.map((table) => deleteSql(table, '1 = 1'))))

const row = async (table: ReadingTable) =>
  (await selectSql<TaskRow>(`select rowid, * from ${table}`))[0]

/** Lets a reader who declines every question save the reading, and tells what he met. */
async function save(screen: Name, typed: string, special: Customer) {
  const { photographed, supplement, unsentOf, asksOdd, ...own } = special
  const customer = { ...usualCustomer, ...own }
  const { table } = profiles[screen].upload
  await insertSql(table, Object.keys(customer).join(','), [customer])
  const before = await row(table)
  if (unsentOf) {
    const neighbour = { clientId: 'B1', finished: 1, isupload: 0, thisCopyDate: unsentOf }
    await insertSql(table, Object.keys(neighbour).join(','), [neighbour])
  }
  const { services, said } = phone({ copymeterabnormal: asksOdd })
  let met: Happens | undefined
  services.screen.ask.mockImplementation(async (question) => {
    const { text, sound } = question
    met = question.do === 'photo' ? photo(text) : asked(text, sound)
    return false
  })

  const session = new ReadingSession(profiles[screen], usualCustomer, services)
  await session.toGetItem()
  if (photographed) await session.camera.showCamera()
  session.entry.checkNumber(typed)
  if (supplement) session.entry.typeSupplement(supplement)
  await session.saveCopyMeter()
  await session.settled()

  const after = await row(table)
  if (!after.finished) return met ?? refused(said.at(-1)!)
  const changed = Object.entries(after).filter(
    ([column, value]) => value !== before[column as ReadingColumn],
  )
  return Object.fromEntries(changed.filter(([column]) => !alwaysWritten.includes(column)))
}

describe.each(Object.entries(screens) as [Name, Case[]][])('%s', (screen, cases) => {
  test.each(cases)('%j for %j: %j', async (typed, customer, happens) => {
    expect(await save(screen, typed, customer)).toEqual(happens)
  })
})

const everybody = '321 < 4 > 567'
const alsoBackToRead = { 未抄: '321 < 4 > 5', 已抄: '21 < 4 > 67', 全部: everybody }

const tabByTab = { 未抄: '3 < 4 > 5', 已抄未上传: '2 < 4 > 6', 全部: '1 < 4 > 7' }

/** Whom the arrows bring up from the fourth of seven customers, by the tab of the list that opened the screen. */
const walks: Record<Name, Record<string, string>> = {
  lantero: { 未抄: '3 < 4 > 5', 已抄: '21 < 4 > 67', 全部: everybody },
  ulvasso: alsoBackToRead,
  mostrel: alsoBackToRead,
  danvick: alsoBackToRead,
  orsella: alsoBackToRead,
  wendrack: { 未抄: everybody, 已抄: everybody },
  talquin: { 未抄: everybody, 已抄: everybody },
  korvel: { 未抄: everybody, 已抄: everybody },
  brodmere: alsoBackToRead,
  pirrowe: { 未抄: '3 < 4 > 5', 已抄: '21 < 4 > 67', 全部: everybody },
  myrthal: alsoBackToRead,
  quarnis: alsoBackToRead,
  gandrevik: alsoBackToRead,
  ferrant: tabByTab,
  sorveth: tabByTab,
  nembra: {
    未抄: '321 < 4 > 5',
    已抄未上传: '2 < 4 > 6',
    已抄已上传: '1 < 4 > 7',
  },
  dudeduvedu: { 未抄: everybody, 已抄: '21 < 4 > 67' },
  vantrel: { 未抄: '321 < 4 > 5', 已抄: '321 < 4 > 5' },
  reread: { 未抄: '3 < 4 > 5', 全部: everybody },
  review: { 全部: '321 < 4 > 5' },
  reviewDrossard: { 全部: '321 < 4 > 5' },
  drossard: { 全部: '321 < 4 > 5' },
  secondGeneral: { 全部: everybody },
}

/** The first and the last are read and sent, their neighbours read. */
const book = [1, 2, 3, 4, 5, 6, 7].map((copyNo) => ({
  ...usualCustomer,
  clientId: `A${copyNo}`,
  copyNo,
  finished: [1, 2, 6, 7].includes(copyNo) ? 1 : 0,
  isupload: [1, 7].includes(copyNo) ? 1 : 0,
}))

async function walk(screen: Name, tabtext: string, way: 'goLeft' | 'goRight') {
  const query = { clientId: 'A4', sheetNo: 'S1', tabtext }
  const session = new ReadingSession(profiles[screen], query, phone().services)
  await session.toGetItem()
  const met: unknown[] = []
  while (met.at(-1) !== session.state.item!.copyNo) {
    met.push(session.state.item!.copyNo)
    await session.walk[way]()
  }
  return met.slice(1).join('')
}

describe.each(Object.entries(walks) as [Name, Record<string, string>][])(
  'arrows of %s',
  (screen, tabs) => {
    test.each(Object.entries(tabs))('%s: %s', async (tab, customers) => {
      const { table } = profiles[screen].upload
      await insertSql(table, Object.keys(book[0]).join(','), book)
      const [back, forward] = [
        await walk(screen, tab, 'goLeft'),
        await walk(screen, tab, 'goRight'),
      ]
      expect(`${back} < 4 > ${forward}`).toBe(customers)
    })
  },
)

const estimated = [
  { pam: '2', pav: '估抄' },
  { pam: '3', pav: '门锁' },
]
const waterstatus = [{ pam: '1', pav: '正常' }, ...estimated]

test.each<[Name, string | null, string, number]>([
  ['ulvasso', '2', '3', 0],
  ['ulvasso', '2', '1', 1],
  ['ulvasso', '1', '2', 1],
  ['ulvasso', null, '2', 1],
  ['mostrel', '2', '3', 1],
])(
  '%s: a customer whose previous state was %s gets the state %s',
  async (name, gcbeizhu, pam, changes) => {
    const customer = { ...usualCustomer, gcbeizhu }
    await insertSql('tb_task', Object.keys(customer).join(','), [customer])
    const { services, said } = phone()
    services.codes = async () => ({ ...noCodes, waterstatus, waterstatusgc: estimated })
    const session = new ReadingSession(profiles[name], usualCustomer, services)
    await session.toGetItem()
    await setUsertype(session, findEntry(pam, waterstatus)!)
    expect(services.customer.updClientInfo).toHaveBeenCalledTimes(changes)
    expect(said).toEqual([changes ? '数据提交成功' : '上期估抄本期不允许估抄!'])
  },
)

const everyProfile = { ...profiles, copyMeterDetail, meterDetail }

test.each(Object.entries(everyProfile))('%s: only digits are a reading', (_name, { entry }) => {
  const type = (keys: string) =>
    [...keys].reduce((typed, key) => entry.clean(typed + key, { ...usualCustomer, rowid: 1 }), '')
  expect(['-12', '1+2.5', '.5', '1e'].map(type).map(typedNumber)).toEqual([12, 12, undefined, 1])
})

/** What a save writes for the phone alone: it reckons with them, and the server reckons for itself. */
const onlyOnPhone: ReadingColumn[] = ['byyl', 'sfje', 'thiswaterfee']

const aReading: Reading = {
  row: { ...usualCustomer, rowid: 1 },
  ...{ reading: 110, usage: 10, supplement: 0, extraFee: 0, reference: 10, mayReadLower: false },
  ...{ memo: '', checkManner: '', fee: '25.00', shownFee: '25.00', mark: 0, at: '2026-03-01' },
  ...{ photoTaken: false, photos: [], setting: () => false },
}

test.each(Object.entries(everyProfile))(
  "%s: whatever a save writes stands in the screen's upload and in the day's",
  (_name, { upload, save, entry }) => {
    const written = Object.keys(columnsToWrite(save, aReading)) as ReadingColumn[]
    written.push('PhotoFile', 'gpspoint', 'waterState')
    if (save.placePhotos) written.push('basicpicno')
    if (save.placePoint) written.push('basicgpspoint')
    if (entry.keepsMethod) written.push('checkManner')
    const { full, review, reread } = uploadForms
    const ofTheDay = { 1: full, 4: review, 5: reread }[upload.taskType]
    for (const form of [upload, ofTheDay]) {
      const sent = [...sentColumns(form), ...onlyOnPhone]
      const forgotten = written.filter((column) => !sent.includes(column))
      expect(forgotten, 'saved and never sent: see recordColumns and uploadForms').toEqual([])
    }
  },
)

test('no screen is left out here', () => {
  const modules = import.meta.glob<object>(['./*.ts', '!./*.test.ts'], { eager: true })
  const isScreen = (one: object) => ['checks', 'menu', 'layout'].every((part) => part in one)
  const screens = Object.values(modules)
    .flatMap((module) => Object.entries(module))
    .filter(([, one]) => isScreen(one))
  const known = {
    ...profiles,
    copyMeterDetail,
    meterDetail,
    ulvassoFamily: 'what two screens share',
  }
  expect(screens.map(([name]) => name).filter((name) => !(name in known))).toEqual([])
})
