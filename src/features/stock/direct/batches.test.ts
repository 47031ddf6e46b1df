import { expect, it, vi } from 'vitest'
import { meterOut } from '@/api/meterStock'
import { dictionary } from '@/common/dictionary'
import { person } from '@/engines/forms/person.fake'
import { batchOut } from './batches'

vi.mock('@/api/meterStock')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

it('parts the numbers of meters as the server does, whatever the keyboard writes between them', async () => {
  vi.spyOn(dictionary, 'kind').mockReturnValue([{ pan: '', pam: '1', pav: '远传水表' }])
  vi.mocked(meterOut).mockResolvedValue({ code: 200 })
  const { enters, taps } = await person(batchOut)
  await enters({ '水表类型：': '远传水表', '出库类型：': '远传水表' })
  await enters({ '表身号：': '4188，4189，\n4190,4191\n' })
  await taps('提交数据')
  expect(meterOut).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ meterNos: '4188,4189,4190,4191' }),
  )
})
