import { expect, it } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { storage } from '@/platform/storage'
import { fromGroups } from './fromGroups'
import { fromTable } from './fromTable'

it('shows each user of a phone his own tasks, also when the list was made before he signed in', async () => {
  await newPhone()
  const [mine, his] = ['1001', '1002'].map((userNo) => ({ userNo, clientId: `of ${userNo}` }))
  await onPhone('tb_task_hb', mine, his, { clientId: 'of anybody' })
  storage.set('userno', '1001')
  const rows = fromTable({ table: 'tb_task_hb', tabs: [{ rows: { sql: 'true' } }] })
  const groups = fromGroups({ table: 'tb_task_hb', by: 'clientId', name: 'clientName', sums: {} })
  const ask = { tab: 0, page: 1, size: 9 }

  for (const userNo of ['1001', '1002']) {
    storage.set('userno', userNo)
    const own = [`of ${userNo}`, 'of anybody']
    expect((await rows.load(ask)).rows!.map(({ clientId }) => clientId)).toEqual(own)
    expect(await rows.counts!([])).toEqual([2])
    expect((await groups.load(ask)).rows!.map(({ key }) => key).sort()).toEqual(own.sort())
  }
})
