/*
 * Decides which lines a customer's record shows on the details, valve, payment and reading pages.
 * Each line is described once in one table; groups of lines are drawn from it, and two builders
 * join them into cards: a usual set that varies with edition and area, and a fuller one for
 * readings and for one edition. Coded members go through the dictionary, and the same helpers
 * prepare whole records for other pages. The cards are put together once, at import.
 */
import type { ClientInfo } from '@/api/customers'
import { dictionary, spellName, spellOut } from '@/common/dictionary'
import { fen, inYuan } from '@/common/money'
import { text } from '@/common/stored'
import { forEdition } from '@/config/forEdition'
import { thisArea } from '@/config/thisArea'
import type { ReadOnlyField } from '@/engines/records'

export type CustomerField = ReadOnlyField<ClientInfo>

/** The members that hold codes, with the captions under which the dictionary has them. */
const captions = {
  copyUser: '抄表员',
  userState: '用户状态',
  userType: '用户类型',
  waterState: '用水状态',
  waterType: '用水类别',
  meterType: '水表类型',
} as const
/**
 * Only a member with a caption above can go to `coded` or `nameBy`, so a new coded member needs
 * its caption first.
 */
type Coded = keyof typeof captions

/**
 * Called only inside the functions that `coded` and `nameBy` return, so the dictionary is asked
 * when a customer is at hand and not at import, when the cards are built.
 */
const entries = (member: Coded) => dictionary.caption(captions[member])
const coded =
  (member: Coded) =>
  ({ [member]: code }: ClientInfo) =>
    spellOut(code, entries(member))
export const nameBy =
  (member: Coded) =>
  ({ [member]: code }: ClientInfo) =>
    spellName(code, entries(member))

/** The record as other pages take it over: its codes with their names, as they stand on the screen. */
export const spelledOut = (customer: ClientInfo): ClientInfo => ({
  ...customer,
  copyUser: nameBy('copyUser')(customer),
  userState: coded('userState')(customer),
  userType: coded('userType')(customer),
  waterState: nameBy('waterState')(customer),
  waterType: coded('waterType')(customer),
  meterType: coded('meterType')(customer),
})

/** What is left of the account after what he owes. */
export const realBalance = ({ balance, arrearsMoney }: ClientInfo): string =>
  inYuan(fen(balance) - fen(arrearsMoney))

/**
 * Cards share these very objects, and `withNumberedReader` finds the reader's line by identity, so
 * a spread copy of `f.reader` in a card would not be replaced. To vary another line, spread it and
 * override, as `owner` does; the shared one stays as it is. `satisfies` checks each line yet keeps
 * the keys known, so a misspelt one doesn't compile.
 */
const f = {
  mobile: { label: '手机号码', shows: 'hostPhone', does: 'call' },
  phone: { label: '联系电话', shows: 'linkPhone', does: 'call' },

  meterPlace: { label: '水表位置', shows: 'meterAddress' },
  placeNumber: { label: '表位号', shows: 'copyMeterId' },
  meterNo: { label: '表身号', shows: 'meterNo' },
  seal: { label: '铅封号', shows: 'sealNo' },
  caliber: { label: '口径', shows: 'cliber', names: 'caliber' },
  meterType: { label: '水表类型', shows: coded('meterType') },
  highest: { label: '最大读数', shows: 'maxRead' },
  point: { label: 'gpspoint', shows: 'gpspoint' },

  thisDay: {
    label: '本期抄表日',
    // The day may come under either spelling; the first that yields any text wins.
    shows: ({ thisCopyDate, thisCopydate }) => text(thisCopyDate) || text(thisCopydate),
  },
  thisTo: { label: '本期行至', shows: 'thisTo' },
  usage: { label: '本期水量', shows: 'currentWater' },
  previousDay: {
    label: '上期抄表日',
    shows: ({ preCopyDate, precopyDate }) => text(preCopyDate) || text(precopyDate),
  },
  previousTo: { label: '上期行至', shows: 'preTo' },
  oldTo: { label: '旧表行至', shows: 'oldTo' },
  newTo: { label: '新表行至', shows: 'newTo' },
  reader: { label: '抄表员', shows: nameBy('copyUser') },
  readingNumber: { label: '抄表编号', shows: 'copyId' },
  average: { label: '平均水量', shows: 'avgwaterNum' },
  lastUsage: { label: '前三期水量', shows: 'qsqsl' },
  lastMoney: { label: '前三期金额', shows: 'qsqje' },

  userState: { label: '用户状态', shows: coded('userState') },
  userType: { label: '用户类型', shows: coded('userType') },
  waterState: { label: '用水状态', shows: nameBy('waterState') },
  waterType: { label: '用水类别', shows: coded('waterType') },
  price: { label: '水费单价', shows: 'waterPrice' },
  charged: { label: '是否计费', shows: ({ sfjf }) => (text(sfjf) === '4' ? '是' : '否') },
  copyNo: { label: '抄表顺序号', shows: 'copyNo' },
  sheetNo: { label: '表册号', shows: 'sheetNo' },
  sheetName: { label: '表册名', shows: 'sheetName' },
  memo: { label: '备注', shows: 'memoInfo' },
} satisfies Record<string, CustomerField>

const numberedReader: CustomerField = { ...f.reader, shows: coded('copyUser') }

const contact = [f.mobile, f.phone]
const owner = [{ ...f.mobile, label: '业主电话' }, f.phone]
const readings = [f.thisDay, f.thisTo, f.previousDay, f.previousTo, f.oldTo, f.newTo]
/**
 * `usual` takes these only where the area sets `touchShow`; the Morvane record has them
 * regardless.
 */
const averages = [f.average, f.lastUsage, f.lastMoney]
const book = [f.copyNo, f.sheetNo, f.sheetName]

/** What only one utility wants to see. */
const own = forEdition<{ meter: CustomerField[]; account: CustomerField[] }>(
  { meter: [], account: [] },
  {
    danvick: { meter: [f.seal] },
    brevalin: { meter: [f.point] },
    ostrevan: { account: [f.charged] },
  },
)

/** The lines of a customer's record, each group on a card of its own. */
export type CustomerCards = readonly (readonly CustomerField[])[]

/**
 * `more` comes right after the user state, and the edition's own account line after that:
 * `usual(f.userType)` for Ostrevan gives user state, user type, charged, water state and so on. An
 * empty `own` list spreads to nothing, so other editions need no case here.
 */
const usual = (...more: CustomerField[]): CustomerCards => [
  contact,
  [f.meterPlace, f.meterNo, ...own.meter, f.caliber, f.meterType],
  [...readings, f.reader, ...(thisArea.touchShow ? averages : [])],
  [f.userState, ...more, ...own.account, f.waterState, f.waterType, ...book, f.memo],
]

/** Everything that the server tells. */
const whole = (
  meter: readonly CustomerField[],
  reader: CustomerField,
  more: readonly CustomerField[],
): CustomerCards => [
  owner,
  [f.meterPlace, f.placeNumber, ...meter, f.caliber, f.meterType, f.highest],
  [...readings, reader, f.readingNumber, ...more],
  [f.userState, f.userType, f.waterState, f.waterType, { ...f.price, label: '单价' }, ...book],
  [f.memo],
]

const morvane = whole([f.meterNo], f.reader, [f.usage, ...averages])

/** Morvane has a record of its own, on all pages but that of the readings. */
const cards = (...more: CustomerField[]) =>
  forEdition({ cards: usual(...more) }, { morvane: { cards: morvane } }).cards

/**
 * For Morvane this, `valveCards` and `paymentCards` are the same array: the arguments only shape
 * the usual cards, and its own record already has the user type and the price.
 */
export const detailsCards = cards()
export const valveCards = cards(f.userType, f.price)
export const paymentCards = cards(f.userType)
/**
 * Not chosen by edition. It already holds `numberedReader`, so `withNumberedReader` changes no
 * line in it.
 */
export const readingCards = whole([{ ...f.meterNo, label: '钢印号' }, f.seal], numberedReader, [])

/** The same cards, with the reader's number before his name. */
export const withNumberedReader = (cards: CustomerCards): CustomerCards =>
  cards.map((lines) => lines.map((line) => (line === f.reader ? numberedReader : line)))
