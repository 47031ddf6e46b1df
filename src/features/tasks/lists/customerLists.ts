/*
 * Builds the lists of tb_task customers: three ways to show one book, and one list of what a
 * search over all books found. Each function joins the rows from `fromTable` with titles, a card
 * and the screen that a tap opens. Tabs are known by position alone, so conditions, titles, orders
 * and the labels handed to the screens must stay in the same sequence. The small builders of card
 * lines, the search fields and the two reading states are shared with the lists of readings taken
 * again.
 */
import { all, contains, is, type Condition } from '@/common/sqllite_utils/condition'
import { codeOf } from '@/common/coded'
import { flag, text } from '@/common/stored'
import { UNSENT } from '@/common/tasks'
import { tasksEdition } from '../edition'
import {
  refusesEmpty,
  refusesSeveral,
  fromTable,
  type CardLine,
  type List,
  type ListRow,
  type Searched,
  type SearchField,
  type TableRows,
} from '@/engines/lists'
import { bookScreen, readingScreen } from '@/features/reading'
import { checkTags, readingTags, thisReading, wholeReading } from './readingTags'
import { sortDirection } from './sortDirection'

/**
 * What the common card lines and tags draw on. A list whose card shows more adds its own columns,
 * as `bookCustomers` does with `cycleFinish`.
 */
const columns = [
  'copyId',
  'scantime',
  'clientId',
  'clientName',
  'sheetNo',
  'copyNo',
  'meterNo',
  'address',
  'finished',
  'isupload',
  'thisTO',
] as const

/** What every table of readings says of a customer. */
type Customer = Pick<ListRow, 'clientId' | 'clientName' | 'copyNo' | 'meterNo' | 'address'>

/**
 * The caller gives the label because some lists stretch it with a wide space to line up with
 * longer ones.
 */
export const account = (row: Customer, label: string): CardLine => ({
  label,
  value: text(row.clientId),
})
export const meter = (row: Customer): CardLine => ({ label: '表身号：', value: text(row.meterNo) })
export const address = (row: Customer, label: string): CardLine => ({
  label,
  value: text(row.address),
  wide: true,
})
export const heading = (row: Customer) => ({ number: text(row.copyNo), name: text(row.clientName) })

type Name =
  | 'clientId'
  | 'clientName'
  | 'address'
  | 'copyNo'
  | 'meterNo'
  | 'sealNo'
  | 'copyMeterId'
  | 'meterNumber'

/**
 * `satisfies` checks each entry but keeps its literal name, so a list's set of fields stays typed.
 * `sealNo` is searched in the column `qfh`, which is why lists offering it need an entry in
 * `finds`.
 */
export const searchFields = {
  clientId: { label: '户号', name: 'clientId', kind: 'number' },
  clientName: { label: '户名', name: 'clientName' },
  address: { label: '地址', name: 'address' },
  copyNo: { label: '顺序号', name: 'copyNo', kind: 'number' },
  meterNo: { label: '表身号', name: 'meterNo' },
  sealNo: { label: '铅封号', name: 'sealNo' },
  copyMeterId: { label: '表位号', name: 'copyMeterId' },
  meterNumber: { label: '水表编号', name: 'meterNumber' },
} satisfies Record<string, SearchField<Name>>

/**
 * Leaves only a search with exactly one field. Several filled fields are refused first, then none.
 */
export const refusesAllButOne = (searched: Searched) =>
  refusesSeveral(searched) || refusesEmpty(searched)

/** The customers of a book. */
export const inBook = (sheetNo: string) => is('sheetNo', sheetNo)

/**
 * `is` and `is not` yield true or false even for null, so each row is in exactly one of the two
 * states. With `=` and `<>`, a customer whose `finished` is null would be missing from both.
 */
export const READ = 'finished is 1'
export const UNREAD = 'finished is not 1'
/** A server that leaves the column out means a meter without a periodic check. */
const CHECK_WAITS = "coalesce(cycleFinish, '') in ('0', '1')"

/** The customers of a book. A customer stays to be done until his meter's periodic check is done, too. */
export function bookCustomers(sheetNo: string): List<ListRow, Name> {
  const book = inBook(sheetNo)
  // Functions, so that the direction is read when rows are loaded and a change of sorting takes
  // effect without building the list anew.
  const byNumber = () => `copyNo ${sortDirection.get()}`
  const latestFirst = () => 'thisCopyDate desc'
  // By tab index. The third tab holds search results and keeps ascending numbers whatever
  // direction is set.
  const orders = [byNumber, tasksEdition.newestDoneFirst ? latestFirst : byNumber, () => 'copyNo']
  // A customer who has been read but whose `cycleFinish` is '1' stands in the first tab and not in
  // the second. A search goes by the reading alone, so it finds him under the second. The
  // `coalesce` in the check keeps its negation from being null where the column is empty, which
  // would lose the customer from the done tab.
  return {
    ...fromTable({
      table: 'tb_task',
      columns: [...columns, 'cycleFinish', 'preTo', 'byyl', 'waterState'],
      tabs: [
        { rows: all(book, `${UNREAD} or ${CHECK_WAITS}`), searched: all(book, UNREAD) },
        { rows: all(book, READ, `not ${CHECK_WAITS}`), searched: all(book, READ) },
        { rows: book },
      ],
      order: (tab) => orders[tab](),
      finds: { sealNo: (text) => contains('qfh', text) },
    }),
    tabs: ['待办任务', '已办任务', ''],
    size: 40,
    search: {
      fields: [
        searchFields.clientId,
        searchFields.clientName,
        searchFields.address,
        searchFields.copyNo,
        searchFields.meterNo,
        ...(tasksEdition.listSearch.includes('sealNo') ? [searchFields.sealNo] : []),
      ],
      endsWithTab: true,
      refuses: refusesSeveral,
    },
    // An unread customer gets no result box, as there is no present reading to put in it.
    card: (row) => ({
      ...heading(row),
      tags: [...readingTags(row), ...checkTags(row)],
      lines: [address(row, '地址'), account(row, '户号'), meter(row)],
      result: flag(row.finished) ? wholeReading(row) : undefined,
    }),
    opens(row, tab) {
      const { page, query } = bookScreen(['未抄', '已抄', '全部'])(row, tab)
      // Undefined in editions without sorting; otherwise the screen learns the direction in which
      // the list stood.
      const sorting = tasksEdition.listSorting ? sortDirection.name() : undefined
      return { page, query: { ...query, sorting } }
    },
  }
}

/** What the lists of single editions have in common. */
const editionList = {
  search: {
    fields: [
      searchFields.clientId,
      searchFields.clientName,
      searchFields.address,
      ...tasksEdition.listSearch.map((name) => searchFields[name]),
    ],
    refuses: refusesAllButOne,
  },
  // The present reading is added only once there is one, and the meter's number only in editions
  // that show it.
  card: (row) => ({
    ...heading(row),
    tags: readingTags(row),
    lines: [
      address(row, '地址'),
      account(row, '户号'),
      meter(row),
      ...(flag(row.finished) ? [thisReading(row)] : []),
      ...(tasksEdition.showsMeterNumber
        ? [{ label: '水表编号：', value: text(row.meterNumber) }]
        : []),
    ],
  }),
} satisfies Partial<List<ListRow, Name>>

const editionTable = {
  table: 'tb_task',
  columns: [...columns, 'meterNumber'],
  order: () => 'copyNo',
  finds: {
    sealNo: (text) => contains('qfh', text),
    // An exact match: 5 doesn't bring up 15 or 50.
    copyNo: (number) => is('copyNo', number),
    copyMeterId: (number) => is('copyNo', number),
    meterNumber: (number) => is('meterNumber', number),
  },
} satisfies Partial<TableRows<'tb_task'>>

export const PAGE_SIZE = 15

/** In pages, with a third list for what is searched in the whole book. */
export function pagedCustomers(sheetNo: string): List<ListRow, Name> {
  const book = inBook(sheetNo)
  // The third tab is empty until something is searched and then looks through the whole book, read
  // or not. `search` is spread again to add `endsWithTab` without losing the shared fields and
  // refusal.
  return {
    ...editionList,
    ...fromTable({
      ...editionTable,
      tabs: [
        { rows: all(book, UNREAD) },
        { rows: all(book, READ) },
        { rows: { sql: 'false' }, searched: book },
      ],
    }),
    tabs: ['未抄表用户', '已抄表用户', ''],
    size: PAGE_SIZE,
    more: 'instead',
    search: { ...editionList.search, endsWithTab: true },
    opens: readingScreen(['未抄', '已抄', '全部']),
  }
}

/** Read customers apart by whether the server has them. */
export function customersBySending(sheetNo: string): List<ListRow, Name> {
  const book = inBook(sheetNo)
  // The second tab lists what is unsent, but a search there covers all read customers, including
  // those already with the server. `finds` comes after `editionTable` and replaces its whole
  // object, so the shared entries have to be spread into it.
  return {
    ...editionList,
    ...fromTable({
      ...editionTable,
      tabs: [
        { rows: all(book, UNREAD) },
        { rows: all(book, UNSENT), searched: all(book, READ) },
        { rows: all(book, READ, 'isupload is 1') },
      ],
      finds: {
        ...editionTable.finds,
        // In the first two tabs 5 finds only number 5; in the third it also finds 15 and 50.
        copyNo: (number, tab) => (tab < 2 ? is : contains)('copyNo', number),
      },
    }),
    tabs: ['未抄表用户', '已抄未上传', '已抄已上传'],
    size: 40,
    grows: 40,
    loads: 'opened',
    opens: readingScreen(['未抄', '已抄未上传', '已抄已上传']),
  }
}

/** What was searched for in all books: `flagState` names the field, under which stands the text. */
export function foundCustomers(
  query: Partial<Record<'flagState' | 'clientName' | 'address' | 'waterState', string>>,
): List<ListRow> {
  // `address` is renamed because the card below needs the function of that name.
  const { flagState, clientName = '', address: place = '', waterState = '' } = query
  // Keyed by the values that `flagState` may have. The water state arrives as its name and is
  // compared by its code.
  const found: Record<string, Condition> = {
    clientName: contains('clientName', clientName),
    address: contains('address', place),
    waterState: contains('waterState', codeOf(waterState)),
  }
  // A missing or unknown `flagState` gives the condition `false`, so the list is empty and doesn't
  // show every customer on the phone.
  return {
    ...fromTable({
      table: 'tb_task',
      columns,
      tabs: [{ rows: found[flagState ?? ''] ?? { sql: 'false' } }],
      order: () => 'copyNo',
    }),
    tabs: ['用户列表'],
    size: 40,
    grows: 40,
    card: (row) => ({
      ...heading(row),
      lines: [
        address(row, '地\u2003址：'),
        account(row, '户\u2003号：'),
        meter(row),
        ...(flag(row.finished) ? [thisReading(row)] : []),
      ],
    }),
    opens: readingScreen(['未抄']),
  }
}
