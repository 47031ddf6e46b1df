import { beforeEach, expect, test } from 'vitest'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, insertSql } from '@/common/sqllite_utils/sqlutil'
import { useMemoryDatabase } from '@/platform/database.memory'
import { storage } from '@/platform/storage'
import { keepRecord, recordsOf, workDay, type Tap } from './workDay'

const [first, second, third] = ['08:58:00', '18:01:00', '18:03:00'].map((clock) => ({
  time: `2024-01-05 ${clock}`,
}))

beforeEach(async () => {
  await useMemoryDatabase()
  await createTable(createStatement('Signin'))
  storage.set('userno', '1001')
})

test.each([
  [[], { next: '签到' }],
  [[first], { morning: first, next: '签退' }],
  [[first, second], { morning: first, evening: second }],
  [[first, second, third], {}],
])('a day with the records %j', (records, day) => {
  expect(workDay(records)).toEqual(day)
})

test('a day counts the records of its own user', async () => {
  await insertSql('Signin', 'time,userno', [
    { time: '2024-01-04 18:00:00', userno: '1001' },
    { ...first, userno: '1002' },
    { ...second, userno: '1001' },
  ])
  expect(await recordsOf('2024-01-05')).toEqual([second])
})

test('what is said twice about one shift is kept once', async () => {
  const tap = (signType: Tap['signType'], { time }: typeof first): Tap => ({
    signType,
    record: { time, userno: '1002', address: '', gpspoint: '', remark: '' },
  })
  await keepRecord(tap('签到', first))
  await keepRecord(tap('签到', second))
  expect(await recordsOf('2024-01-05', '1002')).toEqual([first])
  await keepRecord(tap('签退', second))
  await keepRecord(tap('签退', third))
  expect(await recordsOf('2024-01-05', '1002')).toEqual([first, second])
})
