import { afterEach, expect, it, vi } from 'vitest'
import { areaOf } from './tenants'

it('an edition without an entry keeps its name, the shipped servers and no switches', () => {
  const { URL_BASE, unifyPlatUrl, tenantCode } = areaOf('halvenoreg')
  const korvel = areaOf('korvel', { nfcShow: true })
  expect(korvel).toMatchObject({
    name: 'korvel',
    URL_BASE,
    unifyPlatUrl,
    tenantCode,
    nfcShow: true,
  })
  expect(korvel.sheetNoDownData).toBeUndefined()
})

it('the second edition of the client has one server for everything', () => {
  const { URL_BASE, unifyPlatUrl, unifyPlatApiuser, tenantCode } = areaOf('halvenorline')
  expect([unifyPlatUrl, unifyPlatApiuser, tenantCode]).toEqual([URL_BASE, URL_BASE, '318200'])
})

afterEach(() => vi.unstubAllEnvs())

it.each([
  ['', 'http://localhost/business/', 'http://localhost/api/'],
  ['/business', 'http://localhost/business/', 'http://localhost/business/api/'],
  ['https://water.example/api', 'https://water.example/api/', 'https://water.example/api/'],
  ['/line-api/', 'http://localhost/line-api/', 'http://localhost/line-api/api/'],
])('finds the business server at "%s", and the one for everything', async (url, usual, single) => {
  vi.stubEnv('VITE_BUSINESS_URL', url)
  vi.resetModules()
  const { areaOf } = await import('./tenants')
  expect([areaOf('halvenoreg').URL_BASE, areaOf('halvenorline').URL_BASE]).toEqual([usual, single])
})
