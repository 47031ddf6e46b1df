import { computed, ref, shallowReactive } from 'vue'
import type { TableName } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { toast } from '@/platform/dialogs'
import { countsQuery, rowsQuery, type Search } from './query'
import type { Condition, ListRow, TaskList } from './taskList'

interface TabState<T extends TableName> {
  /** Undefined until they were read. */
  rows?: readonly ListRow<T>[]
  search?: Search
  /** Changes when the rows are others than before, and so begin at the top. */
  begins?: string
  /** From 1, where the list has pages. */
  page: number
  /** The last row is there. */
  complete: boolean
}

/** The state of a list on the screen: the rows of its tabs, their counts and what is searched for. */
export function useTaskList<T extends TableName>(list: TaskList<T>, scope: Condition) {
  const inPages = list.more === 'pages'
  const index = ref(0)
  const counts = ref<number[]>([])
  const typed = ref<Record<string, string>>({})
  const tabs = list.tabs.map(() => shallowReactive<TabState<T>>({ page: 1, complete: false }))
  const current = computed(() => tabs[index.value])

  /** All tabs grow together. */
  let steps = 1
  let growing = false
  /** The latest load of each tab: an earlier one that answers later is dropped. */
  const latest = tabs.map(() => 0)

  const filled = () => list.fields.filter(({ label }) => typed.value[label]?.trim())
  const searchFor = (field = filled()[0]): Search | undefined =>
    field && { field, text: typed.value[field.label].trim() }

  const searchStaying = () => (list.searchStays ? searchFor() : undefined)

  /** Without its text, so that the next search isn't refused for having two conditions. */
  function dropSearch() {
    if (!list.searchStays && tabs.some(({ search }) => search)) typed.value = {}
  }

  async function count() {
    if (!list.counted) return
    const { sql, values } = countsQuery(list, scope)
    const [row] = await selectSql<Record<string, number>>(sql, 'smartphone', values)
    counts.value = list.tabs.map((_, at) => row[at])
  }

  const pageCount = (at: number) => Math.max(1, Math.ceil((counts.value[at] ?? 0) / list.size))

  function windowOf(at: number, search?: Search) {
    if (!inPages) return { limit: list.size * steps, offset: 0 }
    if (search) return { limit: Infinity, offset: 0 }
    return { limit: list.size, offset: list.size * (tabs[at].page - 1) }
  }

  async function read(at: number, search?: Search): Promise<void> {
    const tab = list.tabs[at]
    const turn = ++latest[at]
    if (!tab.rows && !search) return void Object.assign(tabs[at], { rows: [], search })
    const { limit, offset } = windowOf(at, search)
    const { sql, values } = rowsQuery(list, scope, tab, search, { limit: limit + 1, offset })
    const rows = await selectSql<ListRow<T>>(sql, 'smartphone', values)
    if (turn !== latest[at]) return
    const begins = [offset, search?.field.label, search?.text, tab.order?.()].join()
    // The row beyond the limit only tells that there are more.
    const complete = rows.length <= limit
    Object.assign(tabs[at], { rows: rows.slice(0, limit), search, begins, complete })
  }

  async function load(at = index.value, search?: Search): Promise<void> {
    await read(at, search)
    await count()
    // Readings made meanwhile may have left fewer pages than there were.
    if (!inPages || tabs[at].page <= pageCount(at)) return
    tabs[at].page = pageCount(at)
    await read(at, search)
  }

  /** Reads a tab again as it stands. When nothing is left of what was searched for, all rows come back. */
  async function reload(at: number) {
    const { search } = tabs[at]
    await load(at, search)
    if (!search || tabs[at].rows?.length) return
    typed.value = {}
    await load(at)
  }

  function turnPage(by: 1 | -1) {
    const at = index.value
    if (!list.tabs[at].rows) return
    const page = tabs[at].page + by
    if (page < 1) return toast('已在第一页')
    if (page > pageCount(at)) return toast('已在最后一页')
    tabs[at].page = page
    dropSearch()
    void load(at)
  }

  return {
    index,
    counts,
    tabs,
    current,
    typed,
    pageCount,

    /** For every show of the page: the tab on the screen first, and the others once it is painted. */
    async refresh() {
      const all = [...tabs.keys()]
      const opened = tabs.every(({ rows }) => !rows)
      const again = opened ? all : { all, first: [0], none: [] }[list.refreshed]
      if (again.includes(index.value)) await reload(index.value)
      await new Promise((painted) => setTimeout(painted, 50))
      for (const at of again) if (at !== index.value) await reload(at)
    },

    /** Shows another tab, or reads the one on the screen again. */
    async turnTo(at: number) {
      index.value = at
      dropSearch()
      await load(at, searchStaying())
    },

    /** True when the condition was fit to search with. */
    search(): boolean {
      const conditions = filled()
      if (conditions.length > 1) toast('请输入单个查询条件')
      else if (!conditions.length && list.emptySearch === 'refused') toast('请输入查询条件')
      else {
        void load(index.value, searchFor())
        return true
      }
      return false
    },

    clearSearch() {
      typed.value = {}
      void load()
    },

    turnPage,

    async more() {
      if (inPages) return turnPage(1)
      const { complete, search } = current.value
      if (complete || growing) return
      growing = true
      // A quick scroll to the end of a long book takes a few reads instead of hundreds.
      steps += list.more === 'scrolling' ? steps : 1
      await read(index.value, search).finally(() => (growing = false))
    },
  }
}
