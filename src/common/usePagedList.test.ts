import { expect, test } from 'vitest'
import { RequestFailed } from '@/http/failure'
import { usePagedList, type Page } from './usePagedList'

test('loads page after page, each of them once, until the last', async () => {
  const pages = [[1, 2], [3, 4], [5]]
  const list = usePagedList(async (page, before) => {
    expect(before).toHaveLength((page - 1) * 2)
    return { rows: pages[page - 1], more: page < pages.length }
  })
  await list.begin()
  await Promise.all([list.loadMore(), list.loadMore()])
  expect(list.rows).toEqual([1, 2, 3, 4])
  await list.loadMore()
  await list.loadMore()
  expect(list).toMatchObject({ rows: [1, 2, 3, 4, 5], ended: true, loading: false })
})

test('a page that failed is asked for again', async () => {
  const asked: number[] = []
  const list = usePagedList(async (page) => {
    asked.push(page)
    if (asked.length === 2) throw new RequestFailed({ data: { msg: '薪酬核算中' } })
    return { rows: [page], more: true }
  })
  await list.begin()
  await list.loadMore()
  expect(list).toMatchObject({ rows: [1], problem: '薪酬核算中', loading: false })
  await list.loadMore()
  expect(list).toMatchObject({ rows: [1, 2], problem: '' })
  expect(asked).toEqual([1, 2, 2])
})

test('an answer that comes after a new search is not mixed into its rows', async () => {
  const answers: ((page: Page<string>) => void)[] = []
  const list = usePagedList<string>(() => new Promise((resolve) => answers.push(resolve)))
  const first = list.begin()
  const second = list.begin()
  answers[0]({ rows: ['old'], more: false })
  await first
  expect(list).toMatchObject({ rows: [], loading: true, ended: false })
  answers[1]({ rows: ['new'], more: false })
  await second
  expect(list.rows).toEqual(['new'])
})
