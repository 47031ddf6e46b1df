import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { dictionary } from '@/common/dictionary'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, deleteSql, insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { phone } from '../phone/services.fake'
import type { ReadingProfile } from '../profile'
import type { ReadingColumn, ReadingTable, TaskRow } from '../row'
import { usageOf } from '../rules/usage'
import { ReadingSession } from '../session'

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

export const usualCustomer = {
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
export const refused = (text: string): Happens => ({ refused: text })
export const photo = (text: string): Happens => ({ photo: text })
export const asked = (text: string, sound?: 'above' | 'below'): Happens => ({ asked: text, sound })
/** Saved, with these columns beside the ones that every screen writes. */
export const saved = (columns: Columns): Happens => columns
const alwaysWritten = 'thisTO memoInfo thisCopyDate thiswaterfee PhotoFile finished gpspoint'.split(
  ' ',
)

export type Case = [typed: string, customer: Customer, happens: Happens]

export const lower = refused('您输入的本期行至小于上期 有误 请确认！')
export const aboveMaximum = refused('输入的行至大于最大读数，有误 请确认！')
export const periodicCheck = '/pages/business/cycleMeter/cycleDetail'
export const above = '本期水量大于上限！是否继续抄表？'
export const below = '本期水量小于下限！是否继续抄表？'
export const photoOfSample = photo('拍照比例用户，需强制拍照')
export const photoOfEstimate = photo('估抄，需强制拍照')
export const photoAbove200 = photo('水量大于200，需强制拍照')

export const commonCases: Case[] = [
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

export const everybody = '321 < 4 > 567'
export const alsoBackToRead = { 未抄: '321 < 4 > 5', 已抄: '21 < 4 > 67', 全部: everybody }

interface Demands {
  /** By their names: `{ danvick }`. */
  screens: Record<string, ReadingProfile>
  /** What happens when a reader types this reading for this customer and saves. */
  saves: Case[]
  /** Whom the arrows bring up from the fourth of seven customers, by the tab of the list that opened the screen. */
  arrows: Record<string, string>
}

const row = async (table: ReadingTable) =>
  (await selectSql<TaskRow>(`select rowid, * from ${table}`))[0]

/** Lets a reader who declines every question save the reading, and tells what he met. */
async function save(profile: ReadingProfile, typed: string, special: Customer) {
  const { photographed, supplement, unsentOf, asksOdd, ...own } = special
  const customer = { ...usualCustomer, ...own }
  const { table } = profile.upload
  await insertSql(table, Object.keys(customer).join(','), [customer])
  const before = await row(table)
  if (unsentOf) {
    const neighbour = { clientId: 'B1', finished: 1, isupload: 0, thisCopyDate: unsentOf }
    await insertSql(table, Object.keys(neighbour).join(','), [neighbour])
  }
  const { services, said } = phone({
    copymeterabnormal: asksOdd,
    isShowMakeMeter: Boolean(supplement),
  })
  let met: Happens | undefined
  services.screen.ask.mockImplementation(async (question) => {
    const { text, sound } = question
    met = question.do === 'photo' ? photo(text) : asked(text, sound)
    return false
  })

  const session = new ReadingSession(profile, usualCustomer, services)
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

/** The first and the last are read and sent, their neighbours read. */
const book = [1, 2, 3, 4, 5, 6, 7].map((copyNo) => ({
  ...usualCustomer,
  clientId: `A${copyNo}`,
  copyNo,
  finished: [1, 2, 6, 7].includes(copyNo) ? 1 : 0,
  isupload: [1, 7].includes(copyNo) ? 1 : 0,
}))

async function walk(profile: ReadingProfile, tabtext: string, way: 'goLeft' | 'goRight') {
  const query = { clientId: 'A4', sheetNo: 'S1', tabtext }
  const session = new ReadingSession(profile, query, phone().services)
  await session.toGetItem()
  const met: unknown[] = []
  while (met.at(-1) !== session.state.item!.copyNo) {
    met.push(session.state.item!.copyNo)
    await session.walk[way]()
  }
  return met.slice(1).join('')
}

/** Tries screens of which the same is demanded. */
export function tryScreens({ screens, saves, arrows }: Demands) {
  describe.each(Object.entries(screens))('%s', (_, profile) => {
    const { table } = profile.upload
    beforeAll(async () => {
      const range = { pan: 'copyrange', pam: '500', pav: '' } as never
      vi.spyOn(dictionary, 'kind').mockReturnValue([range])
      await useMemoryDatabase()
      await createTable(createStatement(table))
      await createTable(createStatement('pht_record'))
    })
    beforeEach(() => deleteSql(table, '1 = 1'))

    test.each(saves)('%j for %j: %j', async (typed, customer, happens) => {
      expect(await save(profile, typed, customer)).toEqual(happens)
    })

    test('each usage rule is tried', () => {
      const rows = saves.map(([, own]) => ({ ...usualCustomer, ...own, rowid: 1 }))
      const tried = rows.map((row) => profile.usage.find(({ fits }) => !fits || fits(row)))
      const untried = profile.usage.flatMap((rule, at) =>
        tried.includes(rule) ? [] : `usage[${at}]`,
      )
      expect(untried, 'no customer among the `saves` fits them first').toEqual([])
    })

    test('with an exchanged meter the water of the old one counts, too', () => {
      const usage = (customer: Customer, oldTo: string) => {
        const exchanged = { userState: '04:换表', state: 1, newTO: '0', oldTo, changewater: oldTo }
        const row = { ...usualCustomer, ...customer, ...exchanged, rowid: 1 }
        return usageOf(profile.usage, 300, row)
      }
      const forgotten = saves.filter(([, own]) => usage(own, '120') === usage(own, '130'))
      expect(forgotten, 'a usage rule passes over the old meter').toEqual([])
    })

    test.each(Object.entries(arrows))('the arrows of %s: %s', async (tab, customers) => {
      await insertSql(table, Object.keys(book[0]).join(','), book)
      const back = await walk(profile, tab, 'goLeft')
      const forward = await walk(profile, tab, 'goRight')
      expect(`${back} < 4 > ${forward}`).toBe(customers)
    })
  })
}
