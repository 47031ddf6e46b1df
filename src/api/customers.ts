import { identity, postMis } from '@/http/mis'
import type { StoredValue } from './StoredValue'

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

/** What the server knows of a customer now. `userState` is the bare code. */
export interface ClientInfo {
  clientId?: StoredValue
  clientName?: StoredValue
  address?: StoredValue
  userState?: StoredValue
  changWaterDate?: StoredValue
  newTo?: StoredValue
  oldTo?: StoredValue
  balance?: StoredValue
  meterNo?: StoredValue
  arrearsMoney?: StoredValue
  dxhm?: StoredValue
  changewater?: StoredValue
  /** 1 once the server has this period's reading. */
  isupload?: StoredValue
}

/** `sender` stands in where the signed-in user isn't the one to name. */
export const updClientInfo = (change: FieldChange, sender: { ltdNo?: StoredValue } = {}) => {
  const { clientId, fieldName, oldValue, newValue, basicgpspoint } = change
  const named = { clientId, fieldName, oldValue, newValue, basicgpspoint }
  const body = { ...identity(), ...sender, ...named }
  return postMis('userInfo/updClientInfo', body)
}

export const getClientInfos = (clientId: StoredValue, options: { isSplit?: 1 } = {}) => {
  const { appId: appID, ltdNo, userNo } = identity() // this request spells it so
  const body = { appID, ltdNo, userNo, ...options, page: 1, pageNum: 1, clientId }
  return postMis<ClientInfo[]>('userInfo/getClientInfos', body)
}

/** What the customer has on his account, what he owes, and his meter. */
export const getAccount = (clientId: StoredValue) =>
  postMis<Pick<ClientInfo, 'balance' | 'arrearsMoney' | 'meterNo'>[]>('userInfo/getClientInfos', {
    ...identity(),
    clientId,
    isSplit: 1,
  })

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

/** The surveys of a customer's meter, as the JSON text of a list. */
export const getMeterSurvey = (clientId: string) =>
  postMis<string>('meterService/getMeterSurvey', { ltdNo: identity().ltdNo, clientId })
