import { beforeEach, expect, it, vi } from 'vitest'
import { RequestFailed } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import type { Ask, List } from './list'
import { useList } from './useList'
import type { Answer } from './useRows'

vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

beforeEach(() => vi.resetAllMocks())

interface Bill {
  no: number
}
type Name = 'street' | 'flow' | 'step'

/** A server with five bills, which tells what it was asked for. */
function fiveBills(settings: Partial<List<Bill, Name>> = {}) {
  const load = vi.fn(async ({ page, size, searched }: Ask<Name>): Promise<Answer<Bill>> => {
    const all = searched?.street === 'none' ? [] : [1, 2, 3, 4, 5]
    return { rows: all.slice(size * (page - 1), size * page).map((no) => ({ no })) }
  })
  const search = { fields: [{ name: 'street', label: '地址' }] as const }
  const list: List<Bill, Name> = { size: 2, load, search, ...settings }
  const state = useList(list)
  const numbers = () => state.current.value.rows?.map(({ no }) => no).join(' ')
  const searchFor = async (typed: object) => {
    state.typed.value = typed
    if (state.search()) await vi.waitUntil(() => !state.current.value.loading)
  }
  return { ...state, load, numbers, searchFor }
}
const refusal = () => Promise.reject(new RequestFailed({ data: { msg: '登录已过期' } }))

it.each<[List<Bill>['more'], string[]]>([
  ['longer', ['1 2', '1 2 3 4', '1 2 3 4 5']],
  ['next', ['1 2', '1 2 3 4', '1 2 3 4 5']],
  ['instead', ['1 2', '3 4', '5']],
])('more rows come %s', async (more, parts) => {
  const { show, more: ask, numbers, current } = fiveBills({ more })
  await show()
  const seen = [numbers()]
  while (!current.value.ended) {
    await ask()
    seen.push(numbers())
  }
  expect(seen).toEqual(parts)
})

it.each<[List<Bill>['more'], number[][]]>([
  ['longer', [[1, 4]]],
  [
    'next',
    [
      [1, 2],
      [2, 2],
    ],
  ],
])('a return to the page brings as many rows as there were, %s', async (way, parts) => {
  const { show, more, numbers, load } = fiveBills({ more: way })
  await show()
  await more()
  load.mockClear()
  await show()
  expect(load.mock.calls.map(([{ page, size }]) => [page, size])).toEqual(parts)
  await more()
  expect(numbers()).toBe('1 2 3 4 5')
})

it('rows stay when no more of them come, and the same part is asked for again', async () => {
  const { show, more, retry, numbers, current, load } = fiveBills({ more: 'next' })
  await show()
  load.mockImplementationOnce(refusal)
  await more()
  expect(numbers()).toBe('1 2')
  expect(current.value.problem).toBe('登录已过期')
  expect(toast).toHaveBeenCalledWith('登录已过期', { icon: 'fail' })
  await retry()
  expect([numbers(), current.value.problem]).toEqual(['1 2 3 4', ''])
})

it('a search that fails leaves no rows of another one', async () => {
  const { show, searchFor, retry, numbers, load } = fiveBills()
  await show()
  load.mockImplementationOnce(refusal)
  await searchFor({ street: '青石巷' })
  expect(numbers()).toBeUndefined()
  await retry()
  expect(load).toHaveBeenLastCalledWith(expect.objectContaining({ searched: { street: '青石巷' } }))
  expect(numbers()).toBe('1 2')
})

it('an answer that comes after a newer one is dropped', async () => {
  const answers: ((answer: Answer<Bill>) => void)[] = []
  const { search, typed, numbers } = fiveBills({
    load: () => new Promise((answer) => answers.push(answer)),
  })
  typed.value = { street: '1' }
  search()
  typed.value = { street: '2' }
  search()
  await vi.waitUntil(() => answers.length === 2)
  answers[1]({ rows: [{ no: 2 }] })
  answers[0]({ rows: [{ no: 1 }] })
  await vi.waitUntil(numbers)
  expect(numbers()).toBe('2')
})

it('searches for what is filled in and still offered', async () => {
  const steps = { repair: [{ text: '维修', value: 'r1' }], new: [{ text: '查勘', value: 'n1' }] }
  const { searchFor, load } = fiveBills({
    loads: 'searched',
    search: {
      fields: [
        { name: 'street', label: '地址' },
        { name: 'flow', label: '流程', options: () => [{ text: '维修', value: 'repair' }] },
        {
          name: 'step',
          label: '节点',
          options: ({ flow }) => steps[flow as keyof typeof steps] ?? [],
        },
      ],
      refuses: (searched) => !Object.keys(searched).length && '请输入查询条件',
    },
  })
  await searchFor({ street: '  ' })
  expect(toast).toHaveBeenCalledWith('请输入查询条件')
  await searchFor({ street: ' 青石巷 ', flow: 'repair', step: 'n1' })
  expect(load.mock.calls).toHaveLength(1)
  expect(load.mock.calls[0][0].searched).toEqual({ street: '青石巷', flow: 'repair' })
})

it('a tab is searched only by what it has', async () => {
  const { turnTo, fields, searchFor, load } = fiveBills({
    tabs: ['待办', '已办'],
    search: {
      fields: [
        { name: 'street', label: '地址' },
        { name: 'flow', label: '流程', tab: 0 },
      ],
    },
  })
  await turnTo(1)
  expect(fields.value.map(({ label }) => label)).toEqual(['地址'])
  await searchFor({ street: '青石巷', flow: '维修' })
  expect(load.mock.lastCall![0].searched).toEqual({ street: '青石巷' })
})

it('a search may be for what another page shows', async () => {
  const leads = ({ street }: { street?: string }) =>
    street ? { page: '/pages/found', query: { street } } : undefined
  const { searchFor, load, typed } = fiveBills({
    search: { fields: [{ name: 'street', label: '地址' }], leads },
  })
  await searchFor({ street: '青石巷' })
  expect(navigation.open).toHaveBeenCalledWith('/pages/found', { street: '青石巷' })
  expect([load.mock.calls.length, typed.value]).toEqual([0, {}])
})

it('a row opens with what its page finds in storage, if nothing speaks against it', async () => {
  const { open } = fiveBills({
    before: ({ no }) => no !== 3,
    opens: (bill) =>
      bill.no === 4 ? undefined : { page: '/pages/bill', query: { ...bill }, hands: { bill } },
  })
  for (const no of [2, 3, 4]) await open({ no })
  expect(vi.mocked(navigation.open).mock.calls).toEqual([['/pages/bill', { no: 2 }]])
  expect(storage.get('bill')).toEqual({ no: 2 })
})

it('a row stays shut for who went on before it could open', async () => {
  const { open } = fiveBills({ before: async () => true, opens: () => ({ page: '/pages/bill' }) })
  vi.mocked(navigation.current).mockReturnValueOnce({ path: '/pages/bills', query: {} })
  await open({ no: 2 })
  expect(navigation.open).not.toHaveBeenCalled()
})

it('chosen rows stay chosen while more of them load', async () => {
  const { show, more, chosen, current } = fiveBills({ chooses: { id: ({ no }) => no } })
  await show()
  chosen.turn(current.value.rows![1])
  await more()
  const numbers = () => chosen.rows.value.map(({ no }) => no)
  expect([chosen.has(current.value.rows![1]), chosen.all.value]).toEqual([true, false])
  chosen.turnAll()
  expect(numbers()).toEqual([1, 2, 3, 4])
  chosen.turnAll()
  expect(numbers()).toEqual([])
})

it('of some rows only one can be chosen', async () => {
  const { show, chosen } = fiveBills({ chooses: { id: ({ no }) => no, one: true } })
  await show()
  chosen.turn({ no: 1 })
  chosen.turn({ no: 2 })
  expect(chosen.rows.value).toEqual([{ no: 2 }])
})

it('no row is chosen that is not shown, nor when it comes back', async () => {
  const { show, searchFor, chosen, load } = fiveBills({ chooses: { id: ({ no }) => no } })
  await show()
  chosen.turnAll()
  load.mockImplementationOnce(refusal)
  await searchFor({ street: '青石巷' })
  expect(chosen.rows.value).toEqual([])
  await searchFor({})
  expect(chosen.rows.value).toEqual([])
})

it('where a search that finds nothing keeps the rows of before, a return to the page asks for those', async () => {
  const search = { fields: [{ name: 'street', label: '地址' }] as const, keepsRows: true }
  const { show, searchFor, searched, numbers, load } = fiveBills({ search })
  await show()
  await searchFor({ street: 'none' })
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('暂无数据'))
  expect([numbers(), searched.value]).toEqual(['1 2', undefined])
  load.mockResolvedValueOnce({ rows: [] }) // all of them are done
  await show()
  expect(numbers()).toBe('')
})

it('a server that only knows one part gives the next search as many rows as the user had', async () => {
  const { show, more, searchFor, load } = fiveBills({ grows: 2 })
  await show()
  await more()
  await searchFor({ street: 'all' })
  expect(load.mock.calls.map(([{ page, size }]) => [page, size])).toEqual([
    [1, 2],
    [1, 4],
    [1, 4],
  ])
})

it('rows for which the user searches one after the other stay chosen where the list says so', async () => {
  const { show, searchFor, chosen, load } = fiveBills({
    chooses: { id: ({ no }) => no, lasts: true },
  })
  chosen.turn({ no: 9 }) // before the list knows any
  await show()
  chosen.turn({ no: 2 })
  load.mockResolvedValueOnce({ rows: [{ no: 7 }] })
  await searchFor({ street: '青石巷' })
  chosen.turnAll()
  expect(chosen.ids.value).toEqual([9, 2, 7])
  chosen.turnAll()
  expect(chosen.ids.value).toEqual([9, 2])
})
