import { expect, it } from 'vitest'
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
