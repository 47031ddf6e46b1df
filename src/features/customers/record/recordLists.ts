/*
 * Describes the lists beside a customer's record: bills, replaced meters, readings, payments and
 * collection visits. Each list is made for one customer's number; its `load` fetches the rows and
 * passes the reply through `answerOf`, and its `card` turns a row into a heading with labelled
 * lines. The bill lists share one maker, which is first set up with a number of years and the
 * lines wanted, and only then takes the customer.
 */
import { IconPhoto } from '@tabler/icons-vue'
import {
  getBackMeterByclientId,
  getCopyRecord,
  type CopyRecord,
  type ReplacedMeter,
} from '@/api/customers'
import {
  getCardnoFeeList,
  getFeeBills,
  queryEmptyTaskList,
  type Bill,
  type CollectionVisit,
  type Payment,
} from '@/api/fees'
import { attachmentAddress } from '@/api/file'
import { showPictures } from '@/common/photos'
import { text } from '@/common/stored'
import { forEdition } from '@/config/forEdition'
import { answerOf, type CardTag, type List } from '@/engines/lists'
import { told } from '../told'

// What hangs on a customer: lists that are read once, together with his record.

/** "2027-01-05 09:20:00" -> "2027-01-05" */
const dayOf = (time: unknown) => text(time).split(' ')[0]

function pictures(ids: unknown) {
  // An empty text splits into one empty id, and stray commas give more. `filter` drops them, so
  // "12,,15" gives two addresses and an empty text none, in which case the card gets no link.
  const addresses = text(ids)
    .split(',')
    .filter(Boolean)
    .map((id) => attachmentAddress(id))
  return addresses.length
    ? [{ text: '查看图片', icon: IconPhoto, run: () => showPictures(addresses) }]
    : []
}

type BillLine = readonly [label: string, member: keyof Bill]

/**
 * `satisfies` ties each second part to a member of `Bill`, so a wrong one doesn't compile.
 */
const lines = {
  water: ['基本水费', 'waterFee'],
  usage: ['实收水量', 'netReceiptsWater'],
  penalty: ['违约金', 'penalty'],
  read: ['抄表日期', 'thisCopyDate'],
  settled: ['销帐日期', 'writeOffDate'],
} satisfies Record<string, BillLine>

const { ownLines } = forEdition<{ ownLines: BillLine[] }>(
  { ownLines: [] },
  {
    danvick: {
      ownLines: [
        ['户号', 'clientId'],
        ['户名', 'clientName'],
      ],
    },
  },
)

/**
 * A status that isn't listed here gets the kind 'accent' in `bills`.
 */
const states: Record<string, CardTag['kind']> = { 欠费: 'bad', 不欠费: 'ok' }

/** The customer's bills since the first of January so many years back, or of the days that the user chooses. */
const bills =
  (years: number, more: readonly BillLine[], spelling?: 'appID') =>
  (clientId: string): List<Bill, 'startDate' | 'endDate'> => {
    // The Swedish locale writes a date as year-month-day, the form that is cut apart below, and
    // the day is the device's own, not that of UTC.
    const endDate = new Date().toLocaleDateString('sv')
    // On 2027-03-05 with `years` 1 this gives 2026-01-01 to 2027-03-05. It is worked out once,
    // when the list is made.
    const start = { startDate: `${Number(endDate.slice(0, 4)) - years}-01-01`, endDate }
    return {
      loads: 'opened',
      search: {
        start,
        fields: [
          { name: 'startDate', label: '开始', kind: 'date' },
          { name: 'endDate', label: '结束', kind: 'date' },
        ],
      },
      async load({ searched }) {
        // The days the user searched for override the starting ones, so `start` has to be spread
        // first.
        const { startDate, endDate } = { ...start, ...searched }
        // The server gets the days without dashes: 2026-01-01 goes as 20260101.
        const [from, to] = [startDate, endDate].map((day) => day.replaceAll('-', ''))
        return answerOf(await getFeeBills(clientId, from, to, spelling), '暂无数据~')
      },
      // A bill without a status gets no tag, as the filter drops the empty one. The present
      // reading is taken from `thisTO`, and from `thisTo` if that has no text.
      card: (bill) => ({
        name: text(bill.feeDate),
        tags: [
          { text: text(bill.feeStatus), kind: states[text(bill.feeStatus)] ?? 'accent' } as const,
        ].filter((tag) => tag.text),
        sum: { value: text(bill.money), red: text(bill.feeStatus) === '欠费' },
        lines: [
          ...told(bill, ...ownLines, ['上期行至', 'preTo']),
          { label: '本期行至：', value: text(bill.thisTO) || text(bill.thisTo) },
          ...told(bill, ['用水状态', 'waterState'], ...more),
        ],
        links: pictures(bill.picno),
      }),
    }
  }

export const yearsBills = bills(1, [lines.usage, lines.water, lines.penalty, lines.settled])
export const feeDates = bills(1, [lines.usage, lines.penalty], 'appID')
export const paidBills = bills(3, [lines.usage, lines.read, lines.settled], 'appID')
export const readBills = bills(3, [lines.usage, lines.read], 'appID')

/** `fitter`: what the page calls him. */
export const meterChanges =
  (fitter: '施工人员' | '换表员') =>
  (clientId: string): List<ReplacedMeter> => ({
    loads: 'opened',
    load: async () => answerOf(await getBackMeterByclientId(clientId), '暂无数据~'),
    card: (change) => ({
      name: dayOf(change.backDate),
      lines: told(
        change,
        ['新表表号', 'meterNo'],
        ['新表起码', 'newTo'],
        ['旧表指数', 'oldTo'],
        [fitter, 'chgangeUser'],
      ),
    }),
  })

export const recentReadings = (clientId: string): List<CopyRecord> => ({
  loads: 'opened',
  load: async () => answerOf(await getCopyRecord(clientId), '暂无数据~'),
  card: (reading) => ({
    name: dayOf(reading.thisCopyDate),
    lines: told(
      reading,
      ['上期行至', 'prevTo'],
      ['本期行至', 'thisTo'],
      ['抄见水量', 'waterNum'],
      ['抄表状态', 'waterState'],
    ),
  }),
})

export const payments = (clientId: string): List<Payment> => ({
  loads: 'opened',
  load: async () => answerOf(await getCardnoFeeList(clientId), '暂无数据~'),
  card: (payment) => ({
    name: text(payment.payDate),
    sum: { label: '实收金额', value: text(payment.comeEarn) },
    lines: told(
      payment,
      ['支出明细', 'expentEarn'],
      ['本期余额', 'thisMoney'],
      ['结算方式', 'descrJs'],
    ),
  }),
})

/** Read anew at every return: the user may just have made another visit. */
export const collectionVisits = (clientId: string): List<CollectionVisit> => ({
  // No `loads: 'opened'` here, unlike the lists above, which are read once.
  load: async () => answerOf(await queryEmptyTaskList(clientId), '暂无数据~'),
  card: (visit) => ({
    name: text(visit.remiderTime),
    sum: { value: text(visit.remidermethod) },
    lines: told(visit, ['户名', 'cardName'], ['催缴人员', 'userName'], ['催缴备注', 'reark']),
    links: pictures(visit.picNo),
  }),
})
