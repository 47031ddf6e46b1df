import { expect, it } from 'vitest'
import { editionOf, type Edition } from './editions'
import { areaOf } from './tenants'

it.each<[string, Partial<Edition>]>([
  [
    'halvenoreg',
    {
      versionSource: 'platform',
      settingsRows: [],
      bookSearch: { shown: false, opens: false, byWaterState: false },
    },
  ],
  [
    'korvel',
    {
      settingsRows: ['copymeterabnormal', 'showS'],
    },
  ],
  ['brodmere', { customerList: '/pages/data/copyMeterListBrodmere' }],
  ['drossard', { arrearsPath: 'fee/getReminderFeeDataNew', pushIdInLogin: true }],
  ['selvorn', { customerList: '/pages/data/copyMeterList' }],
])('%s', (name, own) => {
  expect(editionOf(areaOf(name))).toMatchObject(own)
})

it('the supplement row needs its switch, and an edition that has the row', () => {
  const rows = (name: string) => editionOf(areaOf(name, { Replenishmentwater: true })).settingsRows
  expect(
    ['halvenoreg', 'lantero', 'morvane'].map((name) => rows(name).includes('isShowMakeMeter')),
  ).toEqual([true, false, false])
})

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
