import { expect, it } from 'vitest'
import { portalEditionOf } from './edition'

it('the supplement row needs its switch, and an edition that has the row', () => {
  const rows = (name: string, Replenishmentwater: boolean) =>
    portalEditionOf({ name, Replenishmentwater }).settingsRows
  expect(rows('korvel', false)).toEqual(['copymeterabnormal', 'showS'])
  const have = ['halvenoreg', 'lantero', 'morvane'].map((name) => rows(name, true))
  expect(have).toEqual([['isShowMakeMeter'], ['listupfortypecheck'], []])
})
