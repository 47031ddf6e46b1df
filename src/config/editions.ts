import type { PhoneSetting } from './phoneSettings'
import { thisArea, type AreaConfig } from './thisArea'

/** Rows of the settings page that only some utilities have: switches, and the way to the water-check rules. */
export type SettingsRow = PhoneSetting | 'waterStandard'

export type MeterListField = 'meterNo' | 'sealNo' | 'copyMeterId' | 'meterNumber'

/**
 * What sets one utility's app apart from another's, beside the switches of its tenant record.
 * Pages ask for these and never for a name.
 */
export interface Edition {
  // names and texts
  /** The company as the home page greets with it until the platform names the system. */
  companyName: string
  /** The company as the fee notice by SMS and its hotline name it. */
  smsCompany: string
  hotline: string
  /** The company on a printed notice, one text a line. */
  receiptCompany: [string, string]
  /** The client's name inside the platform's address for inspection results. */
  inspectionClient: string

  // signing in and settings
  /** The classic login tells the phone's push id. */
  pushIdInLogin: boolean
  settingsRows: SettingsRow[]
  /** Who says whether a newer version exists, on the account page. */
  versionSource: 'platform' | 'business' | 'none'

  // books and customers
  /** The page with the customers of a book. */
  customerList: string
  /** A bar above the books looks customers up; `opens` takes the first hit straight to its reading screen. */
  bookSearch: { shown: boolean; opens: boolean; byWaterState: boolean }
  /** Search conditions of the customer lists beyond the common ones. */
  listSearch: MeterListField[]
  /** A book opens only near its meters, when the reader has switched that on. */
  bookFence: boolean
  /** The customer list can be sorted and asks the server how far a reader may stand from a meter. */
  listSorting: boolean
  /** The done list begins with the latest reading. */
  newestDoneFirst: boolean
  showsMeterNumber: boolean

  // downloads and uploads
  arrearsPath: string
  /** The upload page tells the readings due this month. */
  monthlyTotal: boolean
  /** The upload page tells the usage of each book. */
  usageByBook: boolean
  /** The contact page has one row instead of three. */
  shortContactPage: boolean
}

const standard: Edition = {
  companyName: 'Halvenor水务',
  smsCompany: 'OstrevanBrevalin公用水务有限公司',
  hotline: '0000-5550123',
  receiptCompany: ['   Halvenor市供水   ', '  有限责任公司  '],
  inspectionClient: 'halvenor',

  pushIdInLogin: false,
  settingsRows: ['isShowMakeMeter'],
  versionSource: 'none',

  customerList: '/pages/data/copyMeterList',
  bookSearch: { shown: false, opens: false, byWaterState: false },
  listSearch: [],
  bookFence: false,
  listSorting: false,
  newestDoneFirst: false,
  showsMeterNumber: false,

  arrearsPath: 'fee/getReminderFeeData',
  monthlyTotal: false,
  usageByBook: false,
  shortContactPage: false,
}

const searchBar = { shown: true, opens: false, byWaterState: false }
const searchOpens = { ...searchBar, opens: true }

const halvenorsw: Partial<Edition> = { versionSource: 'business' }

const editions: Record<string, Partial<Edition>> = {
  halvenoreg: { versionSource: 'platform' },
  halvenorsw,
  dudeduvedu: halvenorsw, // the same client under the name of its reading screen
  brodmere: {
    customerList: '/pages/data/copyMeterListBrodmere',
    listSearch: ['meterNo'],
  },
  danvick: { usageByBook: true, listSearch: ['sealNo'] },
  drossard: {
    pushIdInLogin: true,
    arrearsPath: 'fee/getReminderFeeDataNew',
    settingsRows: ['isAgencyCheck', 'isShowMakeMeter'],
  },
  ferrant: {
    customerList: '/pages/data/copyMeterListFerrant',
  },
  imbrel: {
    settingsRows: ['isAgencyCheck', 'isShowMakeMeter', 'waterStandard'],
    listSearch: ['copyMeterId', 'meterNumber'],
    showsMeterNumber: true,
    shortContactPage: true,
  },
  korvel: {
    bookSearch: { ...searchOpens, byWaterState: true },
    listSearch: ['meterNo'],
    settingsRows: ['copymeterabnormal', 'isShowMakeMeter', 'showS'],
  },
  lantero: {
    bookSearch: searchOpens,
    newestDoneFirst: true,
    settingsRows: ['listupfortypecheck'],
  },
  morvane: { settingsRows: [] },
  ostrevan: {
    bookSearch: searchBar,
    settingsRows: ['isShowMakeMeter', 'showK', 'Identify'],
  },
  pirrowe: {
    bookSearch: searchBar,
    bookFence: true,
    listSorting: true,
    monthlyTotal: true,
    settingsRows: ['gpsFencecheck', 'isShowMakeMeter'],
  },
  talquin: { settingsRows: ['isShowMakeMeter', 'isshouupdate', 'showS'] },
  wendrack: {
    bookSearch: searchOpens,
    settingsRows: ['isShowMakeMeter', 'showS'],
  },
}

export function editionOf(area: Pick<AreaConfig, 'name' | 'Replenishmentwater'>): Edition {
  const edition = { ...standard, ...editions[area.name] }
  if (area.Replenishmentwater) return edition
  return {
    ...edition,
    settingsRows: edition.settingsRows.filter((row) => row !== 'isShowMakeMeter'),
  }
}

export const edition = editionOf(thisArea)
