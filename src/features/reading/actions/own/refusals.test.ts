import { expect, test, vi } from 'vitest'
import { updClientInfo } from '@/api/customers'
import { getFeeBills } from '@/api/fees'
import { toast } from '@/platform/dialogs'
import { setBasePoint } from './basePoint'
import { showBill } from './showBill'

vi.mock('@/api/customers')
vi.mock('@/api/fees')
vi.mock('@/platform/dialogs', () => ({
  toast: vi.fn(),
  withLoading: (_: string, work: () => Promise<unknown>) => work(),
}))

test.each<[string, typeof getFeeBills | typeof updClientInfo, () => Promise<unknown>]>([
  ["Sorveth's bill", getFeeBills, () => showBill({ rowid: 1, clientId: 'A1' })],
  ["Ferrant's base point", updClientInfo, () => setBasePoint({ clientId: 'A1' }, '118.8,32.1')],
])('%s is refused in the words of the server', async (_, request, act) => {
  vi.mocked(request).mockResolvedValue({ code: 500, msg: '查询忙' })
  await act()
  expect(toast).toHaveBeenLastCalledWith('查询忙', { icon: 'fail' })
})
