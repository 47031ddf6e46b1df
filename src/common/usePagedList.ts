import { shallowReactive } from 'vue'
import { RequestFailed } from '@/http/failure'

export interface PagedList<Row> {
  rows: readonly Row[]
  loading: boolean
  /** Why the last request brought no page, in words for the user; `loadMore` asks again. */
  problem: string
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

const problemOf = (error: unknown): string =>
  error instanceof RequestFailed ? error.message : '加载失败，请检查网络'

/** A server's list that arrives page by page; pages count from 1. */
export function usePagedList<Row>(
  load: (page: number, before: readonly Row[]) => Promise<Page<Row>>,
): PagedList<Row> {
  let page = 1
  let turn = 0 // an answer that arrives after the list was begun anew belongs to nobody

  const list = shallowReactive<PagedList<Row>>({
    rows: [],
    loading: false,
    problem: '',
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
      Object.assign(list, { loading: true, problem: '' })
      const answer = await load(page, list.rows).catch(problemOf)
      if (mine !== turn) return
      list.loading = false
      if (typeof answer === 'string') return void (list.problem = answer)
      page++
      list.rows = [...list.rows, ...answer.rows]
      list.ended = !answer.more
    },
  })
  return list
}
