import { identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { StoredValue } from './StoredValue'

export interface DictionaryEntry {
  /** The kind of dictionary. */
  pan: string
  /** The entry's code. */
  pam: string
  /** The entry's name. */
  pav: string
  xm?: string
}

/** One field of a customer's record, by the name that the office knows it by. */
export interface FieldChange {
  clientId: StoredValue
  fieldName: string
  oldValue: StoredValue
  newValue: StoredValue
}

/** What the server knows of a customer now. `userState` is the bare code. */
export interface ClientInfo {
  userState?: StoredValue
  changWaterDate?: StoredValue
  newTo?: StoredValue
  oldTo?: StoredValue
  balance?: StoredValue
  meterNo?: StoredValue
  arrearsMoney?: StoredValue
  dxhm?: StoredValue
  changewater?: StoredValue
}

/** `key` lists the kinds that are asked for. The web edition's request leaves the department out. */
export const getDataDictionary = (key: string, { department = true } = {}) =>
  postMis<DictionaryEntry[]>('userInfo/getDataDictionary', {
    ...identity(),
    ...(department && { deptNo: storedText('deptNo') }),
    key,
  })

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
