/*
 * Runs getFeeList against an in-memory database, so that its SQL is tested together with
 * estimateFee. Before each test the three tables are filled with customers who differ only in
 * their flags: "1" pays one price, "2" has mixed use and "3" has tiers.
 */
import { beforeEach, expect, it } from 'vitest'
import * as sqlutil from '@/common/sqllite_utils/sqlutil'
import { createStatement } from '@/common/sqllite_utils/schema'
import { useMemoryDatabase } from '@/platform/database.memory'
import { showTimeYMD1 } from '@/common/util/dates'
import { getFeeList } from './getFeeList'

beforeEach(async () => {
  await useMemoryDatabase()
  for (const table of ['tb_task', 'tb_task_ysxx', 'tb_datatype'] as const)
    await sqlutil.createTable(createStatement(table))
  // Has to be recent: more than 12 months back, the flags of customers "2" and "3" would be
  // ignored.
  const preCopyDate = showTimeYMD1()
  await sqlutil.insertSql('tb_task', 'clientId,preCopyDate,sfhh,sfjt,waterType,userState', [
    { clientId: '1', preCopyDate, sfhh: '0', sfjt: '0', waterType: 'A1:居民', userState: '' },
    { clientId: '2', preCopyDate, sfhh: '1', sfjt: '0', waterType: 'A1:居民', userState: '' },
    { clientId: '3', preCopyDate, sfhh: '0', sfjt: '1', waterType: 'A1:居民', userState: '' },
  ])
  // C3 is in no dictionary, so its share must drop out, or customer "2" would get "NaN". The tiers
  // are stored in reverse: sorted by pav, 15 cost 10 × 2 + 5 × 4 = 40, unsorted they would cost
  // 50.
  await sqlutil.insertSql('tb_task_ysxx', 'rwid,xm,pam,pav,pan', [
    { rwid: '1', xm: '单价组成', pam: 'A1', pav: '基本水费', pan: '2' },
    { rwid: '2', xm: '单价组成', pam: 'B2', pav: '基本水费', pan: '4' },
    { rwid: '3', xm: '子表信息', pam: '2', pav: 'A1', pan: '50' },
    { rwid: '4', xm: '子表信息', pam: '2', pav: 'B2', pan: '50' },
    { rwid: '5', xm: '子表信息', pam: '2', pav: 'C3', pan: '50' },
    { rwid: '6', xm: '指标剩余量', pam: '3', pav: '2-B2', pan: '10' },
    { rwid: '7', xm: '指标剩余量', pam: '3', pav: '1-A1', pan: '10' },
  ])
  await sqlutil.insertSql('tb_datatype', 'xm,pam,pav', [
    { xm: '水费单价', pam: 'A1', pav: '2' },
    { xm: '水费单价', pam: 'B2', pav: '4' },
    { xm: '用水类别', pam: 'A1', pav: '居民' },
    { xm: '用水类别', pam: 'B2', pav: '商业' },
  ])
})

// Customer "1" now has two rows. The first one stored, with A1, would give 20.00; the task passed
// in must lead to B2 and 10 × 4.
it('reckons with the price of the meter that was read', async () => {
  const columns = { clientId: '1', preCopyDate: showTimeYMD1(), sfhh: '0', sfjt: '0' }
  const shop = { ...columns, waterType: 'B2:商业', meterNo: 'second' }
  await sqlutil.insertSql('tb_task', Object.keys(shop).join(), [shop])
  const estimate = await getFeeList(sqlutil, 'tb_task', '1', 10, 0, shop)
  expect(estimate.actArrayMoney).toBe('40.00')
})

it.each([
  ['1', 15, '30.00'],
  ['2', 10, '30.00'],
  ['3', 15, '40.00'],
  ['unknown', 15, 'NaN'],
])('reads what customer %s needs', async (clientId, used, expected) => {
  const estimate = await getFeeList(sqlutil, 'tb_task', clientId, used, 0)
  expect(estimate.actArrayMoney).toBe(expected)
})
