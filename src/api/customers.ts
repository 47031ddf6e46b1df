import type { StoredValue } from '@/common/stored'
import { byNumber, identity, postMis } from '@/http/mis'

/** One field of a customer's record, by the name that the office knows it by. */
export interface FieldChange {
  clientId: StoredValue
  fieldName: string
  /** The office does without it for some fields. */
  oldValue?: StoredValue
  newValue: StoredValue
  /** Sent empty, it takes the known place of a meter away. */
  basicgpspoint?: ''
}

/** What the server knows of a customer now, in its own spelling. Coded values are bare codes. */
type ClientMember =
  | ('clientId' | 'clientName' | 'address' | 'hostPhone' | 'linkPhone' | 'dxhm' | 'certificateno')
  | ('meterNo' | 'meterNumber' | 'copyMeterId' | 'sealNo' | 'cliber' | 'meterType' | 'maxRead')
  | ('meterAddress' | 'gpspoint' | 'sheetNo' | 'sheetName' | 'copyNo' | 'copyUser' | 'copyId')
  | ('thisCopyDate' | 'preCopyDate' | 'thisTo' | 'preTo' | 'currentWater' | 'memoInfo')
  | ('oldTo' | 'newTo' | 'changWaterDate' | 'changewater' | 'installDate' | 'metersbox')
  | ('thirdZone' | 'remark' | 'phone')
  | ('userState' | 'userType' | 'waterState' | 'waterType' | 'waterPrice' | 'sfjf' | 'issurvey')
  | ('balance' | 'arrearsMoney' | 'arrearsNum' | 'damagesMoney')
  | ('avgwaterNum' | 'qsqsl' | 'qsqje')
  | ('fileNames' | 'fileIds')
  // Some servers spell the days of the readings so.
  | ('thisCopydate' | 'precopyDate')

export interface ClientInfo extends Partial<Record<ClientMember, StoredValue>> {
  /** 1 once the server has this period's reading. */
  isupload?: StoredValue
}

/** `sender` stands in where the signed-in user isn't the one to name. */
export const updClientInfo = (change: FieldChange, sender: { ltdNo?: StoredValue } = {}) => {
  const { clientId, fieldName, oldValue, newValue, basicgpspoint } = change
  const named = { clientId, fieldName, oldValue, newValue, basicgpspoint }
  const body = { ...identity(), ...sender, ...named }
  return byNumber(postMis('userInfo/updClientInfo', body))
}

export const getClientInfos = (clientId: StoredValue, options: { isSplit?: 1 } = {}) => {
  const { appId: appID, ltdNo, userNo } = identity() // this request spells it so
  const body = { appID, ltdNo, userNo, ...options, page: 1, pageNum: 1, clientId }
  return postMis<ClientInfo[]>('userInfo/getClientInfos', body)
}

/** By what customers are searched. */
export type ClientKey =
  | ('clientId' | 'clientName' | 'address' | 'meterNo' | 'sheetNo' | 'phoneNumber' | 'meterNumber')
  | ('cardType' | 'villageNo')

/** All customers that fit, unless a part of them is asked for. */
export const findClients = (
  keys: Partial<Record<ClientKey, string>>,
  part: { page?: number; pageNum?: number } = {},
) =>
  postMis<ClientInfo[]>('userInfo/getClientInfos', { ...identity(), isSplit: 1, ...part, ...keys })

/** A customer as the user's own account at the server sees him. */
export const getAccount = (clientId: StoredValue) =>
  postMis<ClientInfo[]>('userInfo/getClientInfos', { ...identity(), clientId, isSplit: 1 })

/** The customer whom a page shows, or his neighbour in the reading order of the book. */
export function getClient(
  clientId: StoredValue,
  more: {
    isSplit?: 1
    sheetNo?: StoredValue
    /** His place in the order. */
    meterNumber?: StoredValue
    /** The one before him or after him. */
    concentratorNo?: 1 | 2
  } = {},
  options?: { unasked: boolean },
) {
  const { appId, ltdNo } = identity()
  const body = { appId, ltdNo, clientId, ...more }
  return postMis<ClientInfo[]>('userInfo/getClientInfos', body, 'json', options)
}

/** The meter that now hangs where another one did, by the codes of the dictionary. */
export interface NewMeter {
  meterNo: string
  oldMeterNo: StoredValue
  caliber: string
  factory: string
  metertype: string
  model: string
}

export const updateMeterNumber = (meter: NewMeter) => {
  const { ltdNo, userNo } = identity()
  // The office names the reader so here; the customer follows from the old number.
  return postMis('AppManage/updateMeterno', { cardNo: userNo, ltdno: ltdNo, ...meter, sealno: '' })
}

/** What was found at a customer's meter beside what the office has on record; choices by their codes. */
type SurveyMember =
  | ('clientId' | 'oldMeterNo' | 'oldCaliber' | 'oldMeterType' | 'sealNo' | 'gpspoint' | 'remark')
  | ('meterNo' | 'meterState' | 'caliber' | 'caliberState' | 'meterType' | 'putMeterWay')
  | ('address' | 'phone' | 'waterType' | 'otherProblem')

/** What only one utility asks beyond that. */
type LongSurveyMember =
  | ('difArea' | 'meterAddress' | 'waterState' | 'factory' | 'installDate' | 'thisTo')
  | ('violationsWater' | 'waterQualityProblem' | 'waterPressure' | 'totalBrake' | 'pushOverValve')
  | ('meterWellType' | 'boxNumber' | 'sealState' | 'meterWellCondition' | 'photoAddr')
  | ('areaLevel' | 'partiTionName' | 'thirdZone')

export type MeterSurvey = Record<SurveyMember, string> & Partial<Record<LongSurveyMember, string>>

export const meterSurvey = (survey: MeterSurvey) =>
  byNumber(postMis('meterService/meterSurvey', { ...identity(), ...survey }))

/** What an earlier survey of a customer's meter found. */
export type EarlierSurvey = Partial<Record<'cardname' | 'address' | 'meterno' | 'sealno', string>>

/** All earlier surveys of his meter, as the JSON text of a list. */
export const getMeterSurvey = (clientId: string) =>
  postMis<string>('meterService/getMeterSurvey', { ltdNo: identity().ltdNo, clientId })

/** A reading of a customer's meter. */
export interface CopyRecord {
  thisCopyDate?: StoredValue
  prevTo?: StoredValue
  thisTo?: StoredValue
  waterNum?: StoredValue
  waterState?: StoredValue
}

export const getCopyRecord = (clientId: StoredValue) =>
  byNumber(postMis<CopyRecord[]>('copy/getCopyRecord', { ...identity(), clientId }))

/** A meter that took the place of another one. */
export interface ReplacedMeter {
  backDate?: StoredValue
  meterNo?: StoredValue
  newTo?: StoredValue
  oldTo?: StoredValue
  /** The fitter: the server spells it so. */
  chgangeUser?: StoredValue
}

export const getBackMeterByclientId = (clientId: StoredValue) =>
  byNumber(postMis<ReplacedMeter[]>('copy/getBackMeterByclientId', { ...identity(), clientId }))

/** A reading outside the usual round. */
export interface SpecialReading {
  clientId: StoredValue
  thisCopyDate: string
  thisTo: string
  remark: string
  /** 1 charges the base price in any case. */
  basepriceidtype: 0 | 1
}

export function updCopyDataTc(reading: SpecialReading) {
  const { clientId, thisCopyDate, thisTo, remark, basepriceidtype } = reading
  const usual = { copyId: '0', suppwater: '0', waterState: '01' }
  const read = { clientId, thisCopyDate, thisTo, ...usual, remark, basepriceidtype }
  return byNumber(postMis('copy/updCopyDataTc', { ...identity(), ...read }))
}
