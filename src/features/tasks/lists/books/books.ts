/*
 * Lists the meter books by grouping tb_task by `sheetNo`, and searches them by details of a
 * customer or of the book. The search panel may come back with several fields filled, and `sought`
 * settles on one. `leads` then names a page to open instead, if there is one, while `found` turns
 * the same field into the condition for the books. Both count on `refusesEmpty` having turned away
 * an empty panel before.
 */
import { all, contains, is, type Condition } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { dictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import { ownTasks, UNSENT } from '@/common/tasks'
import { tasksEdition } from '../../edition'
import { isSwitchedOn } from '@/config/phoneSettings'
import { thisArea } from '@/config/thisArea'
import {
  refusesEmpty,
  fromGroups,
  type Group,
  type List,
  type ListRow,
  type Opening,
  type Searched,
  type SearchField,
} from '@/engines/lists'
import { readingScreen } from '@/features/reading'
import { isNearBook } from './fence'

/** A meter book with how far its readings are. */
export interface Book extends Group {
  /** Usage read so far. */
  usage: number
  unsent: number
  /** The book's BD-09 point, "longitude,latitude". */
  point: string | null
}

/**
 * The names serve as columns of tb_task in the conditions and as keys in the query of the customer
 * search page, so they must match both.
 */
export type BookDetail =
  'clientName' | 'address' | 'meterNo' | 'clientId' | 'sheetNo' | 'sheetName' | 'waterState'

/** The fields in the order of the panel, as far as the edition has them. */
function fields(): SearchField<BookDetail>[] {
  // The search carries the state's name, not its code; `foundCustomers` turns it into the code.
  const states = dictionary.kind('waterstatus').map(({ pav }) => ({ text: pav, value: pav }))
  const known: (SearchField<BookDetail> & { shown: boolean | undefined })[] = [
    { label: '户名', name: 'clientName', shown: thisArea.queryClientName },
    { label: '地址', name: 'address', shown: thisArea.queryAddress },
    { label: '表身号', name: 'meterNo', shown: thisArea.queryMeterNo },
    { label: '户号', name: 'clientId', shown: thisArea.queryClientId, kind: 'number' },
    { label: '表册号', name: 'sheetNo', shown: thisArea.querySheetNo },
    { label: '表册名称', name: 'sheetName', shown: thisArea.querySheetName },
    {
      label: '用水状态',
      name: 'waterState',
      shown: tasksEdition.bookSearch.byWaterState,
      options: () => states,
    },
  ]
  return known.filter(({ shown }) => shown)
}

/** With several fields filled in, the most telling one decides. */
const decisive: readonly BookDetail[] = [
  'clientId',
  'meterNo',
  'clientName',
  'address',
  'sheetNo',
  'sheetName',
  'waterState',
]

/**
 * Matched exactly, while the book fields are searched by a part of their text.
 */
const isCustomer = (name: BookDetail) => name === 'clientId' || name === 'meterNo'
const isBook = (name: BookDetail) => name === 'sheetNo' || name === 'sheetName'

/**
 * Needs at least one filled field, or the first assertion fails to hold. With `clientName` and
 * `sheetNo` both filled in, `clientName` comes first in `decisive` and `sheetNo` is ignored.
 */
function sought(searched: Searched<BookDetail>): [BookDetail, string] {
  const name = decisive.find((name) => searched[name])!
  return [name, searched[name]!]
}

/** A customer's reading screen may open at once; the customers of all books have a page of their own. */
async function leads(searched: Searched<BookDetail>): Promise<Opening | undefined> {
  const [name, value] = sought(searched)
  // No page for a book's number or name: the result is the narrowed list itself.
  if (isBook(name)) return
  if (!isCustomer(name)) {
    return {
      page: '/pages/data/dnetcopy/SearchCopyUserList',
      query: { [name]: value, flagState: name },
    }
  }
  if (!tasksEdition.bookSearch.opens) return
  const { sql, values } = all(is(name, value), ownTasks('tb_task'))
  // Several rows may match, and the one with the lowest `rowid` is taken. Without a match `first`
  // is undefined and no screen opens.
  const [first] = await selectSql<ListRow>(
    `select clientId, sheetNo, copyId, meterNo from tb_task where ${sql} order by rowid limit 1`,
    'smartphone',
    values,
  )
  // Without a tab the arrows lead to everybody.
  return first && readingScreen([])(first, 0)
}

/**
 * A customer's number leads to all rows of his book by way of the subselect. Matching the number
 * directly would leave one customer to count, and the book would show a total of 1.
 */
function found(searched: Searched<BookDetail>): Condition {
  const [name, value] = sought(searched)
  if (isBook(name)) return contains(name, value)
  const { sql, values } = all(is(name, value), ownTasks('tb_task'))
  return { sql: `sheetNo in (select sheetNo from tb_task where ${sql})`, values }
}

/** The meter books on the phone, or those of one area. */
export function books(areaCode?: string): List<Book, BookDetail> {
  // Where the edition shows no search, the dictionary isn't read and `search` below stays
  // undefined. The same happens if the area's settings leave no field.
  const searches = tasksEdition.bookSearch.shown ? fields() : []
  // Only a missing code means all books; any string that is passed is compared with `cbnf`.
  const area = areaCode === undefined ? { sql: 'true' } : is('cbnf', areaCode)
  // `total` gives 0 and not null where a book has no usage yet. `point` passes over rows whose
  // `xysl` has no comma and takes the greatest text of the rest, so it is null only if no row has
  // one.
  return {
    ...fromGroups<Book, BookDetail>({
      table: 'tb_task',
      by: 'sheetNo',
      name: 'sheetName',
      // A search replaces the area's condition, so it also brings up books of other areas.
      rows: (searched) => (searched ? found(searched) : area),
      sums: {
        usage: 'total(byyl)',
        unsent: `total(${UNSENT})`,
        point: `max(case when instr(xysl, ',') then xysl end)`,
      },
    }),
    filledBy: { download: '抄表数据下载', page: '/pages/data/dataExtract' },
    search: searches.length
      ? {
          fields: searches,
          endsWithPage: true,
          refuses: refusesEmpty,
          leads,
        }
      : undefined,
    // With 40 customers and 15 open, the ring shows 25 of 40 and the third line of the result
    // repeats the 25.
    card: (book) => ({
      progress: { done: book.count - book.open, of: book.count },
      nameLabel: '表册名:',
      name: text(book.name),
      lines: [
        { label: '表册号:', value: book.key },
        { label: '总户数:', value: text(book.count) },
      ],
      result: [
        { label: '未抄表总户数:', value: text(book.open) },
        { label: '抄表水量:', value: text(book.usage), accent: true },
        { label: '已抄用户数：', value: text(book.count - book.open) },
        { label: '已抄未传户数：', value: text(book.unsent), waits: book.unsent > 0 },
      ],
    }),
    // The position is asked for only if the edition has the fence and the phone's switch is on;
    // otherwise the book opens at once.
    before: ({ point }) =>
      !tasksEdition.bookFence || !isSwitchedOn('gpsFencecheck') || isNearBook(point),
    opens: ({ key }) => ({ page: tasksEdition.customerList, query: { sheetNo: key } }),
  }
}
