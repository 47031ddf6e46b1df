/*
 * Builds customer records and carries them from one reading period to the next. `makeCustomer`
 * lays the special cases over drawn values, and `openPeriod` turns a finished reading into the
 * previous one. A meter that begins anew is marked by `userState` together with `oldTo`, `newTo`
 * and `changewater`; `usageOf` reckons with these until `settle` clears them. The functions that
 * change a customer do so in place, so whoever holds the record sees the change.
 */
import type { Book } from './books'
import { monthsAgo, period } from './calendar'
import type { Customer } from './customerRecord'
import { coded } from './dictionary'
import { customerAddress, customerName, mobile, type CustomerKind } from './people'
import { randomFrom, type Random } from './random'
import { update } from '../update'

/** In every book, customers at these places in the reading order (and 60 later, and so on) are special. */
const special: Record<number, Partial<Customer>> = {
  3: { isphoto: 1 },
  // The server takes a main meter only after the sub-meter before it.
  5: {
    totalstate: '1',
    clientName: '小区总表',
    address: '河东街道小区东门内绿化带北侧第二个水表井（井盖标有“总表”字样）',
    sbwz: '户外表井',
    meterType: 4,
    cliber: 80,
    preTo: '41280',
    avgwaterNum: 680,
    lastWaterNum: 655,
    waterType: 'C011:居民合表用水',
    waterPrice: '3.35',
    cbdj: '3.35',
    sfjt: 0,
  },
  7: { cycleFlag: '1', cycleFinish: '0' },
  9: {
    userState: '02:新装',
    preTo: '0',
    preCopyDate: null,
    lastWaterNum: 0,
    avgwaterNum: 0,
    arrearsNum: 0,
    arrearsMoney: '0.00',
    balance: '0.00',
  },
  10: { preTo: '99991', maxRead: 99999 },
  11: { gcbeizhu: '2', preMemoInfo: '家中无人，按上期估抄' },
  12: { yhdb: '1' },
  13: { sfhh: '1', sfjt: 0 },
  14: { totolMeter: '1' },
  15: { preCopyDate: monthsAgo(14), preMemoInfo: '长期外出' },
  16: { reducstate: '1', reducratio: '30', bnhs: 5, lowIncomeNum: 1 },
  17: { arrearsNum: 4, arrearsMoney: '286.40', balance: '0.00' },
  18: { stopWaterFlag: '1', userState: '03:报停' },
  19: { cycleFlag: '1', cycleFinish: '1' },
}

export function makeCustomer(book: Book, copyNo: number): Customer {
  const no = book.first + copyNo
  // One generator serves all the helpers in turn. An additional draw anywhere shifts every later
  // value of the customer, so the order of the calls below is part of the result.
  const random = randomFrom(no)
  const kind = kindOf(book, random)
  const base: Customer = {
    ...whoAndWhere(book, copyNo, kind, random),
    ...meter(no, kind, random),
    ...history(kind, random),
    ...account(kind, random),
    ...notReadYet,
  }
  const place = copyNo % 60
  const customer = { ...base, ...special[place] }
  // Both calls need the final `preTo`, so they come after the special values are laid over the
  // base. For place 4, a previous reading of 300 gives `oldTo` 312 and `newTo` 0.
  if (place === 2) changeMeter(customer, 8)
  if (place === 4) zero(customer, Number(customer.preTo) + 12, 0)
  // The book's own values come last and win even over a special place or a changed meter.
  return { ...customer, ...book.values }
}

function kindOf(book: Book, random: Random): CustomerKind {
  // One draw decides among all three kinds. With `shops` at 0.85, a draw of 0.5 is a shop, 0.9 a
  // household and 0.98 an office; without it, shops end at 0.06.
  const share = random()
  if (share < (book.shops ?? 0.06)) return 'shop'
  return share > 0.97 ? 'office' : 'household'
}

function whoAndWhere(book: Book, copyNo: number, kind: CustomerKind, random: Random) {
  const { street, sheetNo, sheetName, copyUser, point } = book
  const phone = mobile(random)
  // Scatters customers by at most 0.00125 degrees either way around the book's point.
  const near = (from: number) => (from + (random() - 0.5) / 400).toFixed(6)
  return {
    clientId: `0102${String(book.first + copyNo).padStart(6, '0')}`,
    clientName: customerName(kind, street, random),
    address: customerAddress(kind, street, copyNo),
    linkPhone: phone,
    mobileNo: random() < 0.1 ? null : phone,
    copyNo,
    sheetNo,
    sheetName,
    copyUser,
    cbnf: sheetNo.slice(0, 4),
    cbyf: sheetNo.startsWith('0102') ? '河东片区' : '河西片区',
    sbwz: random.pick(['厨房', '楼道管井', '户外表井', '门前左侧', '卫生间']),
    basicgpspoint: random() < 0.15 ? null : `${near(point[0])},${near(point[1])}`,
    sheetnoGps: null,
    hostuserno: `H${book.first + copyNo}`,
  }
}

function meter(no: number, kind: CustomerKind, random: Random) {
  // Each account number owns seven meter numbers, so two customers can't draw the same one: 3151
  // gets 418822057 to 418822063, and 3152 starts at 418822064.
  return {
    meterNo: String(418800000 + no * 7 + random.between(0, 6)),
    meterNumber: `SB${String(no).padStart(8, '0')}`,
    copyMeterId: `BW${String(no).padStart(6, '0')}`,
    cliber: kind === 'household' ? 15 : random.pick([20, 25, 40]),
    meterType: random.between(1, 3),
    factory: random.between(1, 4),
    qfh: `QF${random.between(10000, 99999)}`,
    nfccardid: `04A2${random.between(100000, 999999)}`,
    xysl: '普通表',
    maxRead: 99999,
    oldTo: null,
    newTo: null,
    ztrq: null,
    changewater: '0',
    totolMeter: '0',
    totalstate: '0',
    yhdb: '0',
    userState: '01:正常',
    stopWaterFlag: '0',
  }
}

function history(kind: CustomerKind, random: Random) {
  const usual = kind === 'household' ? random.between(6, 24) : random.between(30, 260)
  return {
    preTo: String(random.between(usual * 20, usual * 90)),
    preCopyDate: monthsAgo(1),
    lastWaterNum: Math.round(usual * (0.85 + random() * 0.3)),
    avgwaterNum: usual,
    topLimit: '150',
    lowLimit: '50',
    preMemoInfo: random() < 0.05 ? '井盖较重，注意安全' : null,
    gcbeizhu: '1',
    basicpicno: null,
  }
}

function account(kind: CustomerKind, random: Random) {
  const owes = random() < 0.12
  // Drawn in cents, hence 8.00 to 160.00 yuan, and drawn even for those who owe nothing.
  const debt = (random.between(800, 16000) / 100).toFixed(2)
  // Few shops wash cars or fill pools: their water costs most.
  const dear = kind === 'shop' && random() < 0.08
  const [category, price] =
    kind === 'household' ? ['C01', '3.15'] : dear ? ['O01', '16.80'] : ['C02', '4.60']
  return {
    waterType: coded('watertype', category),
    waterPrice: price,
    cbdj: price,
    arrearsNum: owes ? random.between(1, 3) : 0,
    arrearsMoney: owes ? debt : '0.00',
    balance: owes ? '0.00' : (random.between(0, 9000) / 100).toFixed(2),
    lowIncomeNum: 0,
    bnhs: kind === 'household' ? 1 : 2,
    sfjt: kind === 'household' ? 1 : 0,
    sfhh: '0',
    reducstate: '0',
    reducratio: '0',
    isphoto: 0,
    cycleFlag: '0',
    cycleFinish: null,
  }
}

/**
 * The reading state of somebody not yet read. It is laid over a record both when the customer is
 * made and when a period opens, so a new member that belongs to a single reading should be reset
 * here too.
 */
const notReadYet = {
  thisTO: null,
  byyl: 0,
  waterState: '1:正常',
  memoInfo: null,
  gpspoint: null,
  finished: 0,
  isupload: 0,
  copyId: 0,
  scantime: '',
} satisfies Partial<Customer>

/** Opens a reading period: last period's reading becomes the previous one, and everybody is to be read. */
export function openPeriod(customer: Customer, later: number): void {
  // Somebody who wasn't read keeps his previous reading, so his next usage covers the skipped
  // period as well. This has to happen before `notReadYet` wipes `thisTO` and `byyl`.
  if (customer.finished === 1) {
    update(customer, { preTo: customer.thisTO, lastWaterNum: customer.byyl })
    // That reading was of the new meter already.
    if (startedAnew(customer)) settle(customer)
  }
  if (later) customer.preCopyDate = monthsAgo(0)
  const scantime = period(later)
  // The last digit of the year and the month stand before the last five digits of the account:
  // period 202701 and account 0102003151 give 70103151.
  const copyId = Number(scantime.slice(3)) * 100000 + Number(String(customer.clientId).slice(-5))
  update(customer, notReadYet)
  // Must follow the reset, which blanks these two members.
  update(customer, { scantime, copyId })
}

/** What an installer does: a new meter, the usage on the old one kept. */
export function changeMeter(customer: Customer, usageOnOldMeter: number): void {
  // With a previous reading of 300 and 8 used since, `oldTo` is 308. A later reading of 5 on the
  // new meter then counts as 5 - 0 + 308 - 300 = 13.
  startAnew(customer, Number(customer.preTo) + usageOnOldMeter, 0)
  update(customer, {
    userState: '04:换表',
    meterNo: String(Number(customer.meterNo) + 5000000),
    ztrq: monthsAgo(0, 1),
  })
}

/**
 * The same meter goes on from another figure, so unlike a change it keeps its `meterNo`.
 */
export function zero(customer: Customer, oldTo: number, newTo: number): void {
  startAnew(customer, oldTo, newTo)
  customer.userState = '05:归零'
}

const startAnew = (customer: Customer, oldTo: number, newTo: number) =>
  update(customer, {
    oldTo: String(oldTo),
    newTo: String(newTo),
    // A phone adds it to the difference between this reading and the previous one.
    changewater: String(oldTo - newTo),
  })

/** The usage of the old meter has been reckoned with. */
export const settle = (customer: Customer) =>
  update(customer, { oldTo: null, newTo: null, changewater: '0', userState: '01:正常' })

/**
 * Looks for the name within "code:name". `openPeriod` leaves `userState` alone for a customer who
 * wasn't read, so the mark outlasts the period until a reading is reckoned with.
 */
export const startedAnew = ({ userState }: Customer) => /归零|换表/.test(String(userState))

/** The usage of a reading as the server reckons it. */
export function usageOf(customer: Customer, reading: number): number {
  const previous = Number(customer.preTo)
  if (startedAnew(customer))
    return reading - Number(customer.newTo) + Number(customer.oldTo) - previous
  const highest = Number(customer.maxRead)
  // A lower reading counts as a full turn of the meter only if the previous one was in the top
  // tenth. From 99991 to 6 with a highest of 99999 makes 6 - 99991 + 100000 = 15; from 50000 to 6
  // stays negative.
  const rolledOver = reading < previous && previous > highest * 0.9
  return reading - previous + (rolledOver ? highest + 1 : 0)
}
