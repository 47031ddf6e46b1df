import { expect, it } from 'vitest'
import { demandKey, demandLoginKey, demandReachable, samplesIn } from './checkSettings'
import { forwardedServers } from './forwardedServers'

it('stops a build whose servers no phone could reach, and names sample links', () => {
  const pay = { VITE_PAYMENT_WECHAT_URL: 'http://pay.example/1', VITE_PAYMENT_ALIPAY_URL: '' }
  expect(samplesIn(pay)).toEqual([expect.stringContaining('VITE_PAYMENT_ALIPAY_URL')])
  demandReachable({ ...pay, VITE_PLATFORM_URL: '/platform/' })
  const plain = { ...pay, VITE_PLATFORM_URL: 'http://10.0.0.6/' }
  expect(() => demandReachable(plain)).toThrow(/^VITE_PLATFORM_URL:/)
})

it('stops the build of an edition that encrypts and never gets its key', () => {
  demandKey({ encryptino: true, unifyPlat: false })
  demandKey({ unifyPlat: true })
  expect(() => demandKey({ encryptino: true, unifyPlat: true })).toThrow(/encryptino/)
})

it('stops a build whose login key fits no cipher, and none without one', () => {
  for (const VITE_LOGIN_KEY of ['', '0123456789abcdef']) demandLoginKey({ VITE_LOGIN_KEY })
  for (const VITE_LOGIN_KEY of ['short', '0123456789abcdef0'])
    expect(() => demandLoginKey({ VITE_LOGIN_KEY })).toThrow(/VITE_LOGIN_KEY/)
})

it('forwards a server, below "/api/" too, where one answers for everything', () => {
  const asked = (settings: Record<string, string>, path: string) => {
    const [, server] = Object.entries(forwardedServers(settings)).find(([name]) =>
      path.startsWith(name),
    )!
    return `${server.target}${server.rewrite!(path)}`
  }
  const FORWARD_BUSINESS = 'http://10.0.0.5:8080/app'
  expect(asked({ FORWARD_BUSINESS }, '/business/interface/x')).toBe(
    'http://10.0.0.5:8080/app/interface/x',
  )
  expect(asked({ FORWARD_BUSINESS }, '/api/interface/x')).toBe(
    'http://10.0.0.5:8080/app/api/interface/x',
  )
  expect(asked({ FORWARD_BUSINESS, FORWARD_API: 'http://10.0.0.9/' }, '/api/x')).toBe(
    'http://10.0.0.9/x',
  )
})
