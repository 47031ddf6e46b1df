import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { thisArea } from '@/config/thisArea'
import { postWorkflow } from '@/http/mis'
import { storage } from '@/platform/storage'
import { unbuiltHouseholds } from './construction'

vi.mock('@/http/mis', async (original) => ({
  ...(await original<object>()),
  postWorkflow: vi.fn(),
}))

beforeEach(async () => {
  storage.set('userno', '1001')
  thisArea.isShowAgency = true
  await newPhone()
})
afterEach(() => (thisArea.isShowAgency = false))

it("counts the phone's households that are unbuilt, those that wait to be sent not among them", async () => {
  const bill = { billno: 'B1', processid: 'P1', step: { stepname: '工程施工' } }
  const at = { billno: 'B1', userno: '1001', isupload: 0 }
  vi.mocked(postWorkflow).mockResolvedValue({ success: true, data: [], totalcount: 5 } as never)
  expect(await unbuiltHouseholds(bill)).toBe(5)
  const rows = [{ finished: 0 }, { finished: 1 }, { finished: 0, userno: '1002' }]
  await onPhone('tb_data_list', ...rows.map((row) => ({ ...at, ...row })))
  expect(await unbuiltHouseholds(bill)).toBe(1)
})
