import { computed, shallowRef, watch } from 'vue'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { ownTasks } from '@/common/tasks'
import { onPageShow } from '@/platform/navigation'
import { arrivedBooks } from './running'

/** The books that the phone has tasks of, and those without any that a download has just asked for. */
export function useBooksOnPhone() {
  const withTasks = shallowRef<string[]>([])

  async function load() {
    const { sql, values } = ownTasks('tb_task')
    const books = await selectSql<{ sheetNo: string }>(
      `select distinct sheetNo from tb_task
        where coalesce(sheetNo, 'undefined') <> 'undefined' and ${sql} order by sheetNo`,
      'smartphone',
      values,
    )
    withTasks.value = books.map(({ sheetNo }) => sheetNo)
  }

  onPageShow(load)
  watch(arrivedBooks, load)
  return computed(() => [...new Set([...withTasks.value, ...arrivedBooks.value])])
}
