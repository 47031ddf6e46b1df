import { beforeEach, expect, it, vi } from 'vitest'
import { getClientInfos } from '@/api/customers'
import { prompt, toast, withLoading } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { neededCustomer } from './neededCustomer'

vi.mock('@/api/customers')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(withLoading).mockImplementation((_, work) => work({ say() {}, close() {} }))
  vi.mocked(getClientInfos).mockImplementation(async (clientId) => {
    if (clientId === 'busy') throw new Error('网络异常')
    return { code: 200, data: clientId === '7' ? [{ clientId }] : [] }
  })
})

it('asks for the account number until the customer is found', async () => {
  for (const typed of ['8', 'busy', '', ' 7 ']) vi.mocked(prompt).mockResolvedValueOnce(typed)
  expect(await neededCustomer()).toEqual({ clientId: '7' })
  expect(vi.mocked(toast).mock.calls).toEqual([['没有找到该用户'], ['网络异常', { icon: 'fail' }]])
  expect(vi.mocked(prompt).mock.calls.map(([{ value }]) => value)).toEqual(['', '8', 'busy', ''])

  expect(await neededCustomer('7')).toEqual({ clientId: '7' })
  expect(prompt).toHaveBeenCalledTimes(4)
})

it('asks for no other number while nobody knows whether there is this one', async () => {
  await expect(neededCustomer('busy')).rejects.toThrow('网络异常')
  expect(prompt).not.toHaveBeenCalled()
  vi.mocked(prompt).mockResolvedValueOnce('7')
  expect(await neededCustomer('8')).toEqual({ clientId: '7' })
  expect(prompt).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ value: '8' }))
})

it('goes back with who gives none', async () => {
  expect(await neededCustomer()).toBeUndefined()
  expect(navigation.back).toHaveBeenCalledOnce()
})

it('asks nobody who has left the page before the answer came', async () => {
  vi.mocked(navigation.current).mockReturnValueOnce({ path: '/pages/form', query: {} })
  expect(await neededCustomer('8')).toBeUndefined()
  expect(prompt).not.toHaveBeenCalled()
  expect(navigation.back).not.toHaveBeenCalled()
})
