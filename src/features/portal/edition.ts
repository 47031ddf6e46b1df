import { forEdition, type Differences } from '@/config/forEdition'
import type { PhoneSetting } from '@/config/phoneSettings'
import { thisArea, type AreaConfig } from '@/config/thisArea'

interface PortalEdition {
  /** The classic login tells the phone's push id. */
  pushIdInLogin: boolean
  /** Rows of the settings page that only some utilities have: switches, and the way to the water-check rules. */
  settingsRows: readonly (PhoneSetting | 'waterStandard')[]
  /** Who says whether a newer version exists, on the account page. */
  versionSource: 'platform' | 'business' | 'none'
}

const usual: PortalEdition = {
  pushIdInLogin: false,
  settingsRows: ['isShowMakeMeter'],
  versionSource: 'none',
}

const halvenorsw = { versionSource: 'business' } as const

const differences: Differences<PortalEdition> = {
  drossard: { pushIdInLogin: true, settingsRows: ['isAgencyCheck', 'isShowMakeMeter'] },
  dudeduvedu: halvenorsw, // the same utility under the name of its reading screen
  halvenoreg: { versionSource: 'platform' },
  halvenorsw,
  imbrel: { settingsRows: ['isAgencyCheck', 'isShowMakeMeter', 'waterStandard'] },
  korvel: { settingsRows: ['copymeterabnormal', 'isShowMakeMeter', 'showS'] },
  lantero: { settingsRows: ['listupfortypecheck'] },
  morvane: { settingsRows: [] },
  ostrevan: { settingsRows: ['isShowMakeMeter', 'showK', 'Identify'] },
  pirrowe: { settingsRows: ['gpsFencecheck', 'isShowMakeMeter'] },
  talquin: { settingsRows: ['isShowMakeMeter', 'isshouupdate', 'showS'] },
  wendrack: { settingsRows: ['isShowMakeMeter', 'showS'] },
}

export function portalEditionOf(area: Pick<AreaConfig, 'name' | 'Replenishmentwater'>) {
  const edition = forEdition(usual, differences, area.name)
  // Only some tenants of an edition bill water that passed beside the meter.
  const isShown = (row: string) => row !== 'isShowMakeMeter' || area.Replenishmentwater
  return { ...edition, settingsRows: edition.settingsRows.filter(isShown) }
}

export const portalEdition = portalEditionOf(thisArea)
