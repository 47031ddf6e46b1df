import { expect, it, vi } from 'vitest'
import { getAccount } from '@/api/customers'
import { displaceMeterNo } from '@/api/meterStock'
import { person } from '@/engines/forms/person.fake'
import { confirm, withLoading } from '@/platform/dialogs'
import { meterSwap } from './meterSwap'

vi.mock('@/api/customers')
vi.mock('@/api/meterStock')
vi.mock('@/platform/dialogs')

it('swaps only meters that were looked up for the customers who stand there now', async () => {
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(withLoading).mockImplementation((_, work) => work({ say() {}, close() {} }))
  vi.mocked(displaceMeterNo).mockResolvedValue({ code: 200, msg: '操作成功' })
  vi.mocked(getAccount).mockImplementation(async (clientId) => ({
    code: 200,
    data: [{ clientId, meterNo: `M${clientId}` }],
  }))
  const clerk = await person(meterSwap)
  async function looksUp(label: string) {
    const field = clerk.form.value!.fields.find((each) => each.label === label)!
    if (field.kind === 'text') await field.aid!.bring(clerk.values.value)
  }

  await clerk.enters({ '户号1：': '1', '户号2：': '2' })
  await looksUp('户号1：')
  await looksUp('户号2：')
  await clerk.enters({ '户号2：': '3' })
  await clerk.taps('表身号互换')
  expect(displaceMeterNo).not.toHaveBeenCalled()
  expect([...clerk.complaints.value.keys()]).toEqual(['clientId2'])

  await looksUp('户号2：')
  await clerk.taps('表身号互换')
  const swap = { clientId1: '1', meterNo1: 'M1', clientId2: '3', meterNo2: 'M3' }
  expect(displaceMeterNo).toHaveBeenCalledExactlyOnceWith(swap)
})
