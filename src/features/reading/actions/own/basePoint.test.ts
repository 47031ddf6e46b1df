import { expect, test, vi } from 'vitest'
import { updClientInfo } from '@/api/customers'
import { onPhone, newPhone } from '@/common/sqllite_utils/phone.fake'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { taskQuery } from '../../row'
import { setBasePoint } from './basePoint'

vi.mock('@/api/customers')
vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  withLoading: (_: string, work: () => Promise<unknown>) => work(),
}))

test.each(['copyId', 'meterNo'])(
  'of two meters whose tasks differ by %s, the one on screen gets the point',
  async (column) => {
    vi.mocked(updClientInfo).mockResolvedValue({ code: 200 })
    await newPhone()
    const meters = ['7', '8'].map((id) => ({ clientId: 'A1', sheetNo: 'S1', [column]: id }))
    for (const meter of meters) await onPhone('tb_task', { ...meter, gpspoint: '1,2' })
    expect(await setBasePoint(taskQuery(meters[1]), '118.8,32.1')).toBe(true)
    const points = await selectSql('select gpspoint, basicgpspoint from tb_task order by rowid')
    expect(points).toMatchObject([
      { gpspoint: '1,2', basicgpspoint: null },
      { gpspoint: '118.8,32.1', basicgpspoint: expect.stringMatching(/^118.78\d+,32.09\d+$/) },
    ])
  },
)
