import { beforeEach, expect, test, vi } from 'vitest'
import { backAssign } from '@/api/copy'
import { insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { customers, deferred, downloadBook, open } from '../../session/openBook.fake'
import { phone } from '../../phone/services.fake'
import { review } from '../../profiles/review'
import { chargeback } from './chargeback'

vi.mock('@/api/copy')

beforeEach(async () => {
  await downloadBook()
  const tasks = customers.map((customer) => ({ ...customer, extendId: `7${customer.copyNo}` }))
  await insertSql('tb_task_fh', Object.keys(tasks[0]).join(), tasks)
})

test.each([
  ['stays', false, ['正在退单...', '-', '退单成功', 'left']],
  ['reads another customer by then', true, ['正在退单...', '下一户', '-', '退单成功']],
])('a review that is sent back closes the page of who %s', async (_, goesOn, said) => {
  const { resolve: answer, promise } = deferred<{ code: number }>()
  vi.mocked(backAssign).mockReturnValue(promise)
  const hand = phone()
  const session = await open(review, hand)
  const sent = chargeback(session)
  if (goesOn) await session.walk.goRight()
  answer({ code: 200 })
  await sent
  expect(hand.said.toSorted()).toEqual(said.toSorted())
  expect(await selectSql(`select 1 from tb_task_fh where extendId = '71'`)).toEqual([])
})
