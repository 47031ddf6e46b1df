/*
 * Joins two lists into one: areas grouped by `cbnf`, and the books of `books()` when something is
 * searched. `load` decides which of them answers, and from then on `isBook` sends each row's card,
 * check and opening to the list it came from.
 */
import { text } from '@/common/stored'
import { fromGroups, type Group, type List } from '@/engines/lists'
import { tasksEdition } from '../../edition'
import { books, type Book, type BookDetail } from './books'

/**
 * The sum `unsent` is asked for with books and not with areas, so its presence tells them apart.
 * Renaming it in `books()` must be followed here.
 */
const isBook = (row: Group | Book): row is Book => 'unsent' in row

/** The areas in which the phone's customers live. A search brings books up in their place. */
export function areasOnPhone(): List<Group | Book, BookDetail> {
  const found = books()
  const areas = fromGroups({
    table: 'tb_task',
    by: 'cbnf',
    name: 'cbyf',
    // What the server sent as nothing.
    rows: () => ({ sql: `cbnf not in ('null', 'undefined')` }),
    sums: {},
  })
  return {
    load: (ask) => (ask.searched ? found : areas).load(ask),
    filledBy: found.filledBy,
    search: tasksEdition.areaSearch ? found.search : undefined,
    card: (row) =>
      isBook(row)
        ? found.card!(row, 0)
        : {
            progress: { done: row.count - row.open, of: row.count },
            name: text(row.name),
            lines: [{ label: '总户数:', value: text(row.count) }],
            result: [{ label: '未抄表总户数:', value: text(row.open) }],
          },
    // An area opens without a check of the reader's position; a book found by a search keeps its
    // own.
    before: (row) => !isBook(row) || found.before!(row),
    opens: (row) =>
      isBook(row)
        ? found.opens!(row, 0)
        : { page: '/pages/data/copyMeterInformation', query: { areaCode: row.key } },
  }
}
