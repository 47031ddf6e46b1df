import { launchQuery } from '@/platform/device'
import { editionNamed, type Edition } from './editions'
import { isSwitchedOn } from './phoneSettings'
import { settings } from './settings'
import { areaOf, isSwitch, type AreaSwitch } from './tenants'

export type { AreaConfig } from './tenants'

/**
 * The edition that this build was made for. While developing, "?edition=korvel&on=showTemplate&off=formcode"
 * in the app's address opens the same build as another one.
 */
export const thisArea = areaOf(chosenEdition(), {
  isShowAgency: isSwitchedOn('isAgencyCheck'),
  ...switchesOf('off', false),
  ...switchesOf('on', true),
})

/**
 * Who signs readers in: the platform, the business server in front of it, or the business server alone, beside which
 * there is no platform.
 */
export type LoginRoad = 'platform' | 'businessPlatform' | 'classic'

export function loginRoad(): LoginRoad {
  if (thisArea.unifyPlat) return 'platform'
  return thisArea.unifyPlatGoInterface ? 'businessPlatform' : 'classic'
}

/** Where readers share phones, each sees and sends only his own readings: a colleague's wait for the colleague. */
export const ownReadingsOnly = (): boolean =>
  !!thisArea.judgeCopyUser || loginRoad() === 'businessPlatform'

function chosenEdition(): Edition {
  const asked = settings.editionByAddress && launchQuery().get('edition')
  return editionNamed(asked || settings.edition)
}

function switchesOf(parameter: 'on' | 'off', value: boolean): Partial<Record<AreaSwitch, boolean>> {
  if (!settings.editionByAddress) return {}
  const names = (launchQuery().get(parameter) ?? '').split(',').filter(isSwitch)
  return Object.fromEntries(names.map((name) => [name, value]))
}
