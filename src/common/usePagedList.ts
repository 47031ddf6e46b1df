import { shallowReactive } from 'vue'

export interface PagedList<Row> {
  rows: readonly Row[]
  loading: boolean
  /** The last request brought no answer; `loadMore` asks again. */
  failed: boolean
  /** The server has no more rows. */
  ended: boolean
  /** Empties the list and loads the first page. */
  begin(): Promise<void>
  loadMore(): Promise<void>
}

/** One page of a server's list: its rows, and whether another page may follow. */
export interface Page<Row> {
  rows: readonly Row[]
  more: boolean
}

/** A server's list that arrives page by page; pages count from 1. */
export function usePagedList<Row>(
  load: (page: number, before: readonly Row[]) => Promise<Page<Row>>,
): PagedList<Row> {
  let page = 1
  let turn = 0 // an answer that arrives after the list was begun anew belongs to nobody

  const list = shallowReactive<PagedList<Row>>({
    rows: [],
    loading: false,
    failed: false,
    ended: false,

    async begin() {
      turn++
      page = 1
      Object.assign(list, { rows: [], loading: false, ended: false })
      await list.loadMore()
    },

    async loadMore() {
      if (list.loading || list.ended) return
      const mine = turn
      Object.assign(list, { loading: true, failed: false })
      const answer = await load(page, list.rows).catch(() => undefined)
      if (mine !== turn) return
      list.loading = false
      if (!answer) return void (list.failed = true)
      page++
      list.rows = [...list.rows, ...answer.rows]
      list.ended = !answer.more
    },
  })
  return list
}
