import { expect, it, vi } from 'vitest'
import { postWorkflow } from '@/http/mis'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { toNextStep } from './nextStep'

vi.mock('@/http/mis', async (original) => ({
  ...(await original<object>()),
  postWorkflow: vi.fn(),
}))
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

it('a bill that has gone to its next step leads on only once the user is back at its page', async () => {
  storage.set('userno', '1001')
  storage.set('subDataList', { stepname: '施工', bustype: '2', data: [] })
  vi.mocked(postWorkflow).mockResolvedValue({ success: true })
  let comeBack = () => {}
  const returned = vi.fn(() => new Promise<void>((resolve) => (comeBack = resolve)))
  const send = toNextStep({ billno: 'B1', processid: 'P1' }, returned)
  storage.set('subDataList', { stepname: '审核', bustype: '1', data: [] })
  const done = send()
  await vi.waitFor(() => expect(returned).toHaveBeenCalled())
  expect(navigation.relaunch).not.toHaveBeenCalled()
  comeBack()
  await done
  const { data } = vi.mocked(postWorkflow).mock.lastCall![1] as { data: string }
  expect(JSON.parse(data)).toMatchObject({ billno: 'B1', bustype: '2' })
  expect(navigation.relaunch).toHaveBeenCalledWith('/pages/data/datalist')
})
