import { beforeEach, expect, it, vi } from 'vitest'
import { thisArea } from '@/config/thisArea'
import type { HttpRequest } from '@/platform/http'
import { unifyPlatApi as api } from './unifyPlatApi'

const send = vi.hoisted(() => vi.fn())
vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), send }))

beforeEach(() => void send.mockReset().mockResolvedValue({ statusCode: 200, data: {}, header: {} }))

const terminal = 'APP'
const list = { keywords: '', messageSource: 'a&b', size: 20, page: 1, terminal } as const
const passwords = { oldPassword: 'a', newPassword: 'b' }

it.each([
  [() => api.getLastNews({ terminal }), 'GET message/last?terminal=APP'],
  [() => api.getNewsGroup({ terminal }), 'GET message/group?terminal=APP'],
  [
    () => api.getNewsList(list),
    'GET message/list?keywords=&messageSource=a%26b&size=20&page=1&terminal=APP',
  ],
  [
    () => api.getNewsRead({ messageSource: 'a&b', terminal }),
    'POST message/read?ids=&messageSource=a%26b&terminal=APP {}',
  ],
  [() => api.getEnterMenu({}), 'GET menus/mobile/workbench/mru'],
  [() => api.getMenuList({}), 'GET menus/mobile/workbench'],
  [() => api.getWorkorder(), 'GET menus/mobile/workorder'],
  [() => api.getAppVersion('PWD_LEVEL'), 'GET sys/config/PWD_LEVEL'],
  [
    () => api.newPassword(passwords),
    'PUT users/mobile/new-password {"oldPassword":"a","newPassword":"b"}',
  ],
])('%s', async (ask, wire) => {
  await ask()
  const { method, url, query, body } = send.mock.lastCall![0] as HttpRequest
  const path = url.replace(thisArea.unifyPlatApiuser, '')
  const asked = query?.size ? `?${query}` : ''
  expect(`${method} ${path}${asked}${body ? ` ${String(body)}` : ''}`).toBe(wire)
})

it.each([[{ value: '3' }], [{ code: 200, data: { value: '3' } }]])(
  'finds a setting in %j',
  async (data) => {
    send.mockResolvedValue({ statusCode: 200, data, header: {} })
    expect(await api.getAppVersion('PWD_LEVEL')).toEqual({ value: '3' })
  },
)
