import { computed, shallowRef, watch } from 'vue'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { ownTasks } from '@/common/tasks'
import { onPageShow } from '@/platform/navigation'
import { arrivedBooks } from './runningDownload'

/** The books that the phone has tasks of, and those without any that a download has just asked for: names by number. */
export function useBooksOnPhone() {
  const withTasks = shallowRef<ReadonlyMap<string, string>>(new Map())

  async function load() {
    const { sql, values } = ownTasks('tb_task')
    const books = await selectSql<{ sheetNo: string; name: string | null }>(
      `select sheetNo, max(nullif(nullif(sheetName, 'undefined'), 'null')) name from tb_task
        where coalesce(sheetNo, 'undefined') <> 'undefined' and ${sql} group by sheetNo order by sheetNo`,
      'smartphone',
      values,
    )
    withTasks.value = new Map(books.map(({ sheetNo, name }) => [sheetNo, name || sheetNo]))
  }

  onPageShow(load)
  watch(arrivedBooks, load)
  return computed(() => {
    const empty = arrivedBooks.value.filter((book) => !withTasks.value.has(book))
    return new Map([...withTasks.value, ...empty.map((book) => [book, book] as const)])
  })
}
