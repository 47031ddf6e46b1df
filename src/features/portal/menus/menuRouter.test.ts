import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { operate } from '../messages/messageAction'
import { openScanned, toPage } from './menuRouter'
import { isTrusted } from './trustedAddresses'

const open = vi.hoisted(() => vi.fn<(path: string, query: object) => Promise<void>>())
vi.mock('@/platform/navigation', () => ({ navigation: { open }, NavigationError: Error }))
vi.mock('@/platform/dialogs', () => ({ toast: vi.fn() }))

const chain = '/pages/webfolder/externalChain'
const web = 'https://web.example/list'

beforeEach(() => void open.mockReset().mockResolvedValue())

it.each([
  ['/pages/user/changePassword?platform=app', '/pages/user/changePassword', {}],
  ['/pages/stock/in?type=1&platform=app', '/pages/stock/in', { type: '1' }],
  [`${web}?platform=inspection`, '/pages/webfolder/H5secondarySupply', { url: web }],
  [`${web}?platform=workOrder`, '/pages/webfolder/H5EgWorkerOrder', { url: web }],
  [`${web}?platform=other`, chain, { url: `${web}?platform=other` }],
  [`${web}?platform=app&x=1`, chain, { url: `${web}?platform=app&x=1` }],
  [web, chain, { url: web }],
])('opens the menu entry %s', async (menuUrl, path, query) => {
  await toPage({ menuUrl })
  expect(open.mock.lastCall).toEqual([path, query])
})

it('opens what a message asks for, behind the prefix of its web app', async () => {
  storage.set('notcieConfig', JSON.stringify([{ app: 'wo', url: 'https://wo.example/' }]))
  const message = (app: string, query: object) => ({
    extParams: JSON.stringify({ app, url: 'list', query }),
  })
  await operate(message('wo', { a: 1, b: 2 }))
  await operate(message('unknown', {}))
  await operate({ extParams: 'no JSON' })
  expect(open.mock.calls).toEqual([
    [chain, { url: 'https://wo.example/list?a=1&b=2' }],
    [chain, { url: 'list' }],
  ])
})

it('trusts a scanned address only when the own servers have named it', async () => {
  await toPage({ menuUrl: 'https://menu.example/a?platform=web' })
  for (const scanned of ['https://evil.example/', 'javascript:alert("http")']) {
    await openScanned(scanned)
    expect(open.mock.lastCall).toEqual([chain, { url: scanned }])
    expect(isTrusted(scanned)).toBe(false)
  }
  expect(isTrusted('https://menu.example/a?platform=web')).toBe(true)
  expect(isTrusted('https://menu.example/b')).toBe(false)
})

it.each([
  ['outside/', true],
  ['outside/list?a=1#b', true],
  ['outside/../oss/file', false],
  ['outside/..%2foss/file', false],
  ['outside/..;/oss/file', false],
  ['outsider', false],
])('trusts what lies below a web app of the settings: %s', (path, trusted) => {
  expect(isTrusted(`http://localhost/platform/qtv-mobile-api/${path}`)).toBe(trusted)
})
