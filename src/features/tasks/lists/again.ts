/*
 * Builds the book and customer lists for two tables of tasks, tb_task_fh and tb_task_fc, from one
 * set of functions. An `Again` record holds what differs between the two: table, download, pages,
 * menu and orders. `booksAgain` groups the table into books, a book opens the record's customers
 * page with its `sheetNo`, and `screenAgain` makes the way from a customer to the reading screen.
 * `useCustomersAgain` keeps the chosen menu entry as state and reads it anew on each load and
 * count, so choosing an entry means setting it first and reloading after.
 */
import { computed, shallowRef } from 'vue'
import { all, is } from '@/common/sqllite_utils/condition'
import { text } from '@/common/stored'
import { filledByDownload, type OtherDownload } from '@/common/offeredDownloads'
import {
  fromGroups,
  fromTable,
  useList,
  type Ask,
  type Group,
  type List,
  type ListRow,
  type Opening,
} from '@/engines/lists'
import { taskQuery } from '@/features/reading'
import { readingTags } from './readingTags'
import {
  account,
  address,
  searchFields,
  heading,
  inBook,
  meter,
  READ,
  refusesAllButOne,
  UNREAD,
} from './customerLists'

// Readings that the office wants to see again: some are reviewed, some are taken anew.

interface Choice {
  text: string
  /** Which customers it leaves. */
  rows?: string
  /**
   * Stands in for the order of both tabs. Without it each tab falls back to its own in
   * `Again.order`.
   */
  order?: string
}

interface Again {
  table: 'tb_task_fh' | 'tb_task_fc'
  download: OtherDownload
  customers: string
  screen: string
  reviewType: 1 | 2
  /** In the list's menu. Until one is chosen, all customers stand in the tabs' own orders. */
  choices: readonly Choice[]
  /**
   * SQL order terms by tab index: the unread customers first, then the read ones.
   */
  order: readonly string[]
}

/**
 * The second choice has neither rows nor order, so picking it goes back to `copyNo` in both tabs.
 * The list is then the same as before any choice, only the note names it.
 */
export const reviews: Again = {
  table: 'tb_task_fh',
  download: '复核数据下载',
  customers: '/pages/business/reviewMeter/copytoviewList',
  screen: '/pages/business/copyMeter/copyMeterFHDetail',
  reviewType: 2,
  choices: [{ text: '上期抄表排序', order: 'preCopyDate, copyNo' }, { text: '抄表顺序排序' }],
  order: ['copyNo', 'copyNo'],
}

/** How far a reading is from the previous one, as a part of it. Nothing where there is none. */
const change = `case when thisCopyDate is not null and cast(preTo as real) <> 0
  then (cast(thisTO as real) - cast(preTo as real)) / cast(preTo as real) end`

/**
 * A previous reading of 100 and a present one of 140 give a change of 0.4, which the second choice
 * keeps; 60 gives -0.4 and falls to the third. Where `change` is null, both comparisons are null
 * too, so such a customer shows in neither. A null `waterState` drops out of the last choice in
 * the same way.
 */
export const rereads: Again = {
  table: 'tb_task_fc',
  download: '复抄数据下载',
  customers: '/pages/business/reviewMeter/copyduplicateList',
  screen: '/pages/business/copyMeter/reviewMeterDetail',
  reviewType: 1,
  choices: [
    { text: '显示全部' },
    { text: '只显示量高', rows: `${change} > 0.3` },
    { text: '只显示量低', rows: `${change} < -0.3` },
    {
      text: '只显示非正常抄表',
      rows: `waterState not like '%:正常' and waterState <> '正常'`,
    },
  ],
  order: ['rowid', 'thisCopyDate desc'],
}

export const screenAgain =
  ({ screen, reviewType }: Again) =>
  (row: ListRow<Again['table']>): Opening => ({
    page: screen,
    query: { ...taskQuery(row), reviewType },
  })

/**
 * No extra sums are needed, as the card gets by with the counts of the groups: 30 customers with
 * 12 open show as 18 done of 30.
 */
export const booksAgain = ({ table, download, customers }: Again): List<Group> => ({
  ...fromGroups({ table, by: 'sheetNo', name: 'sheetName', sums: {} }),
  filledBy: filledByDownload(download),
  card: ({ key, count, open }) => ({
    progress: { done: count - open, of: count },
    nameLabel: '表册号:',
    name: key,
    lines: [{ label: '总户数:', value: text(count) }],
    result: [{ label: '未抄表总户数:', value: text(open) }],
  }),
  opens: ({ key }) => ({ page: customers, query: { sheetNo: key } }),
})

/** The customers of such a book, with the menu that sorts or narrows them. */
export function useCustomersAgain(kind: Again, sheetNo: string) {
  const { table, choices, order } = kind
  // Undefined until the menu is used, which is not the same as a choice without conditions: the
  // note then has no words for it.
  const chosen = shallowRef<Choice>()
  const book = inBook(sheetNo)
  // A function, because the conditions are plain text made from `chosen` at the moment of the
  // call; a table built once would keep the first choice. A choice narrows only the unsearched
  // rows: `searched` leaves it out, so a search also finds customers that the menu hides.
  const rows = () =>
    fromTable({
      table,
      tabs: [UNREAD, READ].map((state) => ({
        rows: all(book, state, chosen.value?.rows ?? 'true'),
        searched: all(book, state),
      })),
      order: (tab) => chosen.value?.order ?? order[tab],
      finds: { clientId: (account) => is('clientId', account) },
    })

  const state = useList({
    readsAhead: true,
    // Loading and counting both go through `rows()`, so the numbers on the tabs follow the same
    // choice as the rows below them.
    load: (ask: Ask<'clientId' | 'address'>) => rows().load(ask),
    counts: (shown) => rows().counts!(shown),
    tabs: ['未抄表用户', '已抄表用户'],
    size: 10,
    grows: 10,
    search: {
      fields: [searchFields.clientId, searchFields.address],
      refuses: refusesAllButOne,
    },
    card: (row) => ({
      ...heading(row),
      tags: readingTags(row, table),
      lines: [
        address(row, '地\u2003址：'),
        account(row, '户\u2003号：'),
        { label: '表位号：', value: text(row.copyMeterId) },
        meter(row),
        { label: '表册号：', value: text(row.sheetNo) },
      ],
    }),
    opens: screenAgain(kind),
  })

  const menu = choices.map((choice) => ({
    text: choice.text,
    run() {
      // Must be set before the reload, which reads it through `rows()`.
      chosen.value = choice
      void state.reload()
    },
  }))
  // Before a choice only the book's number is left, as the filter drops the missing text.
  const note = computed(() => [`表册号：${sheetNo}`, chosen.value?.text].filter(Boolean).join(' '))

  return { state, menu, note }
}
