/*
 * Holds the state of a page of meter books: the books shown, the text typed into the search and
 * the words they were searched for. Showing the page loads the plain list and drops an earlier
 * search. `search` picks one filled condition, and the shape of what its `find` returns decides
 * whether books are narrowed, a customer is opened as well, or another page takes over.
 */
import { ref, shallowRef } from 'vue'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { edition } from '@/config/editions'
import { isSwitchedOn } from '@/config/phoneSettings'
import { thisArea } from '@/config/thisArea'
import { toast } from '@/platform/dialogs'
import { navigation, onPageShow } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { openCustomer } from '../openCustomer'
import type { Condition, ListRow } from '../taskList'
import { isNearBook } from './fence'
import { readBooks, type Book } from './readBooks'
import { bookSearches, decisive } from './search'

/** The meter books on the phone, or those of one area. */
export function useBooks(areaCode?: string) {
  // Undefined until the first load is through, which keeps "not loaded yet" apart from an empty
  // list.
  const books = shallowRef<Book[]>()
  const conditions = bookSearches()
  const typed = ref<Record<string, string>>({})
  /** What the books on the screen were searched for. */
  const searched = ref('')

  // `readBooks` joins these with `and` and strings their values together in the same order, so
  // each condition must bring as many values as it has question marks.
  const mine: Condition[] = [
    ...(thisArea.judgeCopyUser ? [{ sql: 'copyUser = ?', values: [storedText('userno')] }] : []),
    ...(areaCode ? [{ sql: 'cbnf = ?', values: [areaCode] }] : []),
  ]

  async function load() {
    searched.value = ''
    books.value = await readBooks(...mine)
  }
  onPageShow(async () => {
    await load()
    navigation.preload(edition.customerList)
  })

  // The words change only once the books are there, so they don't stand above the previous list.
  async function showBooks(condition: Condition, words: string) {
    books.value = await readBooks(condition)
    searched.value = words
  }

  // Uses the condition twice: in a subselect, so that the found book is counted with all its
  // customers, and then alone to pick the customer. The local `books` is SQL text and hides the
  // ref of that name.
  async function findCustomer({ sql, values }: Condition, words: string) {
    const books = `sheetNo in (select sheetNo from tb_task where ${sql})`
    await showBooks({ sql: books, values }, words)
    if (!edition.bookSearch.opens) return
    const [first] = await selectSql<ListRow>(
      `select clientId, sheetNo from tb_task where ${sql} order by rowid limit 1`,
      'smartphone',
      values,
    )
    if (first) await openCustomer(first, { tabtext: '未抄', tabIndex: 0 })
  }

  // Blanks count as not filled in, and a label of `decisive` that this edition doesn't offer finds
  // nothing.
  const filled = (label: string) =>
    conditions.find((condition) => condition.label === label && typed.value[label]?.trim())

  // Tells whether a search has begun, without waiting for its result. With 户号 and 地址 both filled
  // in, 户号 decides, as it comes earlier in `decisive`.
  function search(): boolean {
    const condition = decisive.map(filled).find(Boolean)
    if (!condition) {
      toast('请输入查询条件')
      return false
    }
    const text = typed.value[condition.label].trim()
    const words = `${condition.label} ${text}`
    const found = condition.find(text)
    // Empties the panel, so the text must have been taken out above.
    typed.value = {}
    if ('customer' in found) void findCustomer(found.customer, words)
    else if ('books' in found) void showBooks(found.books, words)
    else
      void navigation.open('/pages/data/dnetcopy/SearchCopyUserList', {
        [found.list]: text,
        flagState: found.list,
      })
    return true
  }

  async function open({ sheetNo, GPS }: Book) {
    const fenced = edition.bookFence && isSwitchedOn('gpsFencecheck')
    if (fenced && !(await isNearBook(GPS))) return
    await navigation.open(edition.customerList, { sheetNo })
  }

  return { books, conditions, typed, searched, load, search, open }
}
