import { absoluteUrl } from '@/platform/http'
import type { Edition } from './editions'
import { settings } from './settings'

/** What a utility can switch on or off. */
const SWITCHES = [
  // signing in and the road to the servers
  'unifyPlat',
  'unifyPlatGoInterface',
  'openBusiness',
  'encryptino',
  'showUuidType',
  'checkUuid',
  'ddlogin',
  'webUrlLink',
  'wxApplet',
  // downloads and uploads
  'showTemplate',
  'showAding',
  'loaderFee',
  'censusTemplate',
  'showSheetNo',
  'sheetNoDownData',
  'formcode',
  'addressStand',
  'judgeCopyUser',
  'downdictornary',
  // search conditions of the book lists
  'isquery',
  'querySheetName',
  'queryClientName',
  'queryAddress',
  'queryMeterNo',
  'queryClientId',
  'querySheetNo',
  // reading screens
  'nfcShow',
  'touchShow',
  'reviewWell',
  'reviewGPSShow',
  'Replenishmentwater',
  'sustainPintGps',
  'voiceFile',
  'videoFile',
  // to-do bills
  'isShowAgency',
  'billlevel',
  'speciallication',
  'BadgeNum',
  // customers and meters
  'assignuser',
  'phoneVerify',
  'watermapbat',
  'seachShowBnt',
  'specialMeter',
  'idnumber',
  'switchrite',
  'metersurvey',
  'waterseat',
] as const

export type AreaSwitch = (typeof SWITCHES)[number]

/** One utility's record. A switch that its entry leaves out is off. */
export interface AreaConfig extends Partial<Record<AreaSwitch, boolean>> {
  name: Edition
  tenantCode: string
  URL_BASE: string
  MIS_BASE: string
  WORKFLOW_BASE: string
  unifyPlatUrl: string
  unifyPlatApiuser: string
  http: 'http' | 'https'
  logoPath: string
  countyName?: string
  billstatus?: string
  corpId?: string
  funcType?: string
  unifylate?: number
}

type Servers = Pick<
  AreaConfig,
  | 'tenantCode'
  | 'URL_BASE'
  | 'MIS_BASE'
  | 'WORKFLOW_BASE'
  | 'unifyPlatUrl'
  | 'unifyPlatApiuser'
  | 'http'
  | 'unifyPlat'
>

const serverPaths = {
  MIS_BASE: 'interface/',
  WORKFLOW_BASE: 'workflowN/api/appService/',
  http: 'http',
} as const

const halvenorServers: Servers = {
  ...serverPaths,
  tenantCode: 'halvenor',
  URL_BASE: absoluteUrl(settings.businessUrl),
  unifyPlatUrl: absoluteUrl(settings.platformUrl),
  unifyPlatApiuser: absoluteUrl(settings.platformUserUrl),
  unifyPlat: true,
}

const lineServer = absoluteUrl(settings.singleServerUrl)

const halvenorLineServers: Servers = {
  ...serverPaths,
  tenantCode: '318200',
  URL_BASE: lineServer,
  unifyPlatUrl: lineServer,
  unifyPlatApiuser: lineServer,
  unifyPlat: true,
}

const halvenorSwitches: Partial<AreaConfig> = {
  showSheetNo: true,
  sheetNoDownData: true,
  formcode: true,
  waterseat: true,
  sustainPintGps: true,
  funcType: '60',
  unifylate: 1,
}

const tenants: Partial<Record<Edition, Partial<AreaConfig>>> = {
  halvenoreg: { ...halvenorServers, ...halvenorSwitches },
  halvenorline: { ...halvenorLineServers, ...halvenorSwitches },
}

/** The record of an edition; one without an entry has no switch on and talks to the shipped edition's servers. */
export function areaOf(
  name: Edition,
  choices: Partial<Record<AreaSwitch, boolean>> = {},
): AreaConfig {
  return {
    ...halvenorServers,
    logoPath: '../../static/img/logo.png',
    ...tenants[name],
    ...choices,
    name,
  }
}

export function isSwitch(name: string): name is AreaSwitch {
  return (SWITCHES as readonly string[]).includes(name)
}
