import { identity, postMis } from '@/http/mis'
import type { StoredValue } from './StoredValue'

/** One field of a customer's record, by the name that the office knows it by. */
export interface FieldChange {
  clientId: StoredValue
  fieldName: string
  /** The office does without it for some fields. */
  oldValue?: StoredValue
  newValue: StoredValue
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
  const { clientId, fieldName, oldValue, newValue } = change
  const body = { ...identity(), ...sender, clientId, fieldName, oldValue, newValue }
  return postMis('userInfo/updClientInfo', body)
}

export const getClientInfos = (clientId: StoredValue, options: { isSplit?: 1 } = {}) => {
  const { appId: appID, ltdNo, userNo } = identity() // this request spells it so
  const body = { appID, ltdNo, userNo, ...options, page: 1, pageNum: 1, clientId }
  return postMis<ClientInfo[]>('userInfo/getClientInfos', body)
}

/** The surveys of a customer's meter, as the JSON text of a list. */
export const getMeterSurvey = (clientId: string) =>
  postMis<string>('meterService/getMeterSurvey', { ltdNo: identity().ltdNo, clientId })
