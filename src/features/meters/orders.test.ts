import { expect, it, vi } from 'vitest'
import { createChangeTableTask, createDownMeter, getChangeReson } from '@/api/meterChanges'
import { dictionary } from '@/common/dictionary'
import { person } from '@/engines/forms/person.fake'
import { toast } from '@/platform/dialogs'
import { changeOrder, dismantleOrder } from './orders'

vi.mock('@/api/meterChanges')
vi.mock('@/engines/forms/neededCustomer', () => ({
  neededCustomer: async () => ({ clientId: '0102' }),
}))
vi.mock('@/platform/dialogs')

it('orders a meter to be taken away, of a type that the server takes', async () => {
  const names = { tableclerk: '周工', clerktype: '销户' }
  vi.spyOn(dictionary, 'kind').mockImplementation((kind) => [
    { pan: kind, pam: '7', pav: names[kind as keyof typeof names] },
  ])
  vi.mocked(getChangeReson).mockResolvedValue({ code: 500, msg: '该类型已停用' })
  vi.mocked(createDownMeter).mockResolvedValue({ code: 200 })
  const clerk = await person(() => dismantleOrder())
  await clerk.taps('提交数据')
  expect(createDownMeter).not.toHaveBeenCalled()

  await clerk.enters({ '拆表员：': '周工', '拆表类型：': '销户' })
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('该类型已停用', { icon: 'fail' }))
  expect(getChangeReson).toHaveBeenCalledExactlyOnceWith('7')
  await clerk.taps('提交数据')
  expect(createDownMeter).toHaveBeenCalledExactlyOnceWith({
    clientId: '0102',
    tableClerk: '7',
    downTableType: '7',
  })
})

it('keeps the reason of a change when its type is looked up and left as it is', async () => {
  vi.spyOn(dictionary, 'kind').mockReturnValue([{ pan: '', pam: '2', pav: '故障换表' }])
  const data = ['表停', '玻璃破损'].map((name) => ({ name, value: name }))
  let answer = () => {}
  const reasons = new Promise<void>((resolve) => (answer = resolve)).then(() => ({
    code: 200,
    data,
  }))
  vi.mocked(getChangeReson).mockReturnValue(reasons)
  vi.mocked(createChangeTableTask).mockResolvedValue({ code: 200 })
  const clerk = await person(() => changeOrder())
  await clerk.enters({ '换表员：': '故障换表', '换表类型：': '故障换表' })
  await clerk.enters({ '换表类型：': '故障换表' }) // while the reasons are on their way
  answer()
  await vi.waitFor(() => expect(clerk.values.value.changetablereson?.text).toBe('表停'))
  await clerk.enters({ '换表原因：': '玻璃破损', '换表类型：': '故障换表' })
  await clerk.taps('提交数据')
  expect(createChangeTableTask).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ changetablereson: '玻璃破损' }),
  )
})
