import { expect, it, vi } from 'vitest'
import { exchange, linesOf, type ReadOnlyField } from './fields'
import { useRecord } from './useRecord'

interface Customer {
  name: string
  phone?: string | null
  owed?: number
}

const name: ReadOnlyField<Customer> = { label: '户名', shows: 'name', strong: true }
const phone: ReadOnlyField<Customer, 'edit'> = {
  label: '电话',
  shows: 'phone',
  does: ['call', 'edit'],
}
const owed: ReadOnlyField<Customer> = {
  label: '欠费金额',
  shows: ({ owed = 0 }) => owed.toFixed(2),
  only: ({ owed }) => owed !== undefined,
  red: ({ owed = 0 }) => owed > 0,
}

it.each([
  [
    { name: '许知夏', phone: '13900000187', owed: 12.5 },
    ['户名 许知夏 | 欠费金额 12.50 red', '电话 13900000187 call edit'],
  ],
  [{ name: '陆小满', phone: '0', owed: 0 }, ['户名 陆小满 | 欠费金额 0.00', '电话 0 edit']],
  [{ name: 'undefined', phone: null }, ['户名 ', '电话  edit']],
])('shows of %j what there is, and dials only a number', (customer, told) => {
  const lines = linesOf([[name, owed], phone], customer)
  const words = lines.map((line) =>
    line
      .map(({ label, value, red, does }) => [label, value, ...(red ? ['red'] : []), ...does])
      .map((parts) => parts.join(' '))
      .join(' | '),
  )
  expect(words).toEqual(told)
})

it('one page differs from another by a line', () => {
  expect(exchange([name, owed], owed)).toEqual([name])
})

it('keeps what is on the screen when it comes no second time, and drops late answers', async () => {
  const answers: { give(name: string): void; refuse(): void }[] = []
  const record = useRecord(
    () =>
      new Promise<string>((give, reject) =>
        answers.push({ give, refuse: () => reject(new Error()) }),
      ),
  )
  void record.reload()
  answers[1].give('new')
  answers[0].give('old')
  await vi.waitUntil(() => record.row)
  expect(record.row).toBe('new')
  void record.reload()
  answers[2].refuse()
  await vi.waitUntil(() => record.problem)
  expect(record).toMatchObject({ row: 'new', problem: '加载失败，请重试' })
})
