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

/** The business server stands in front of the platform and signs its readers in there. */
export const signsInThroughBusiness = () => !thisArea.unifyPlat && !!thisArea.unifyPlatGoInterface

/** Readers share phones: each one's readings wait for him, and hold up nobody else. */
export const ownReadingsOnly = (): boolean => !!thisArea.judgeCopyUser || signsInThroughBusiness()

function chosenEdition(): Edition {
  const asked = settings.editionByAddress && launchQuery().get('edition')
  return editionNamed(asked || settings.edition)
}

function switchesOf(parameter: 'on' | 'off', value: boolean): Partial<Record<AreaSwitch, boolean>> {
  if (!settings.editionByAddress) return {}
  const names = (launchQuery().get(parameter) ?? '').split(',').filter(isSwitch)
  return Object.fromEntries(names.map((name) => [name, value]))
}
