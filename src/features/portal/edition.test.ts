import { expect, it } from 'vitest'
import type { Edition } from '@/config/editions'
import { portalEditionOf } from './edition'

it('the supplement row needs its switch, and an edition that has the row', () => {
  const rows = (name: Edition, Replenishmentwater: boolean) =>
    portalEditionOf({ name, Replenishmentwater }).settingsRows
  expect(rows('korvel', false)).toEqual(['copymeterabnormal', 'showS'])
  const have = (['halvenoreg', 'lantero', 'morvane'] as const).map((name) => rows(name, true))
  expect(have).toEqual([['isShowMakeMeter'], ['listupfortypecheck'], []])
})
