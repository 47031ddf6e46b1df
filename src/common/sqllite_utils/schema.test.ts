import { expect, test } from 'vitest'
import { columnsOf, tables, type TableName } from './schema'
import onPhones from './schema/onPhones.txt?raw'

test('no column is renamed or gone: what waits in it on phones would be lost', async () => {
  const lost = onPhones.split('\n').flatMap((line) => {
    const [table, ...columns] = line.split(' ')
    const kept = Object.keys(tables[table as TableName] ?? {})
    return columns.filter((column) => !kept.includes(column)).map((column) => `${table}.${column}`)
  })
  expect(lost).toEqual([])

  const now = (Object.keys(tables) as TableName[]).map((table) => [table, ...columnsOf(table)])
  const told = 'A column is new. To note its name: npm run unit schema -- -u'
  const lines = now.map((names) => names.join(' ')).join('\n')
  await expect(lines, told).toMatchFileSnapshot('schema/onPhones.txt')
})
