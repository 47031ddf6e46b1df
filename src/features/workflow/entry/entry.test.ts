import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { identify } from './identify'
import { getRequestParams } from './requestParams'

vi.mock('@/platform/dialogs')

it.each([
  ['no query', 'https://web.example/#/pages/home', {}],
  [
    'a query behind the page',
    'https://web.example/#/home?code=1&state=a',
    { code: '1', state: 'a' },
  ],
  [
    'one before it and one behind it',
    'https://web.example/?code=1#/home?state=a&x=2',
    { code: '1', state: 'a', x: '2' },
  ],
  ['escapes of reserved characters', '?a=%2F%3D%20%E6%B0%B4', { a: '%2F%3D 水' }],
  ['a second "=" and a lone "%"', '?a=1=2&b=5%', { a: '1', b: '5%' }],
  ['the same name twice', '?a=1&a=2', { a: '2' }],
])('reads an address with %s', (_, address, params) => {
  expect(getRequestParams(address)).toEqual(params)
})

const opens = (userno: string, ltdno = '101') => identify(async () => ({ userno, ltdno }))

beforeEach(() => {
  for (const key of storage.keys()) storage.remove(key)
})

it('replaces who came by an earlier address, and never who has signed in', async () => {
  await opens('1001')
  await opens('1002')
  expect(storage.get('userno')).toBe('1002')

  storage.set('hasLogin', true)
  expect(await opens('1002')).toBe(true)
  await expect(opens('1003')).rejects.toThrow('本机已登录工号1002')
  await expect(opens('1002', '99')).rejects.toThrow('本机已登录公司101')
  expect([storage.get('userno'), storage.get('ltdno')]).toEqual(['1002', '101'])
})

it('names nobody who has signed in while the business server was silent', async () => {
  storage.set('hasLogin', true)
  storage.set('userno', '')
  await expect(opens('1002')).rejects.toThrow('此地址属于工号1002，而本机已登录其他用户')
  expect(storage.get('userno')).toBe('')
})
