import { beforeEach, expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { trustAddress } from '../menus/trustedAddresses'
import { hostAddress } from './hostAddress'
import { engineering, externalChain, secondarySupply, webView, workOrder } from './hosts'

const app = 'https://app.example/list'

beforeEach(() => {
  for (const [key, value] of Object.entries({ token: 'abc', userId: '88', userno: '1001' }))
    storage.set(key, value)
  for (const named of [app, `${app}?a=1`]) trustAddress(named)
})

it.each([
  ['a link', externalChain, app, `${app}?platform=app&token=abc`],
  ['a link with a query', externalChain, `${app}?a=1`, `${app}?a=1&platform=app&token=abc`],
  ['a work order', workOrder, app, `${app}?platform=app&userId=88&token=abc`],
  ['one with a query', workOrder, `${app}?a=1`, `${app}?a=1?platform=app&userId=88&token=abc`],
  ['an inspection', secondarySupply, app, `${app}?token=abc&type=mobile`],
  ['a plain page', webView, app, app],
  ['a neighbour', externalChain, `${app}/file`, `${app}/file`],
  ['the app itself', externalChain, 'http://localhost/?a#/pages/webfolder/webView', undefined],
  ['a stranger', externalChain, 'https://evil.example/?a=1', 'https://evil.example/?a=1'],
  ['code', externalChain, 'javascript:alert("http://app.example")', undefined],
])('signs the address of %s as its web app expects', (_, { sign }, url, signed) => {
  expect(hostAddress(url, sign)).toBe(signed)
})

it('signs the web apps that the settings name', () => {
  expect(hostAddress(engineering.home!, engineering.sign)).toMatch(
    /\/pages\/engineering\/index\?token=abc&userNo=1001$/,
  )
})
