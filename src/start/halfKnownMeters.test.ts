import { beforeEach, expect, it, test } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { createTable, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { completeHalfKnownMeters } from './halfKnownMeters'

beforeEach(newPhone)

async function afterUpdate([userState, preTo, oldTo, newTO, changewater]: string[], isupload = 0) {
  await onPhone('tb_task', { userState, preTo, oldTo, newTO, changewater, isupload })
  await together([completeHalfKnownMeters])
  const [row] = await selectSql('select oldTo, newTO, changewater from tb_task')
  return Object.values(row).join(' ')
}

const refreshed = ['04:换表', '1128', 'null', 'undefined', '1134']
const zeroed = ['05:归零', '522', '528', '0', '0']

test.each([
  ['a refresh that told only the sum', refreshed, '1134 0 1134'],
  ['zero set by hand, which told only the readings', zeroed, '528 0 528'],
  ['all of it', ['04:换表', '458', '466', '0', '466'], '466 0 466'],
  ['a previous reading of the new meter', ['04:换表', '0', '850', '0', '0'], '850 0 0'],
  ['another meter', ['01:正常', '522', '528', '0', '0'], '528 0 0'],
])('an update of the app completes what it knows of a meter by %s', async (_, row, expected) => {
  await createTable('create table tb_task_next (clientId)')
  expect(await afterUpdate(row)).toBe(expected)
})

it('leaves alone what was sent, and all that this version has written', async () => {
  expect(await afterUpdate(zeroed)).toBe('528 0 0')
  await newPhone()
  await createTable('create table tb_task_next (clientId)')
  expect(await afterUpdate(zeroed, 1)).toBe('528 0 0')
})
