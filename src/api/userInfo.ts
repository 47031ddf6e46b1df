import { identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { Text } from './values'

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
  clientId: Text
  fieldName: string
  oldValue: Text
  newValue: Text
}

/** What the server knows of a customer now. `userState` is the bare code. */
export interface ClientInfo {
  userState?: Text
  changWaterDate?: Text
  newTo?: Text
  oldTo?: Text
  balance?: Text
  meterNo?: Text
  arrearsMoney?: Text
  dxhm?: Text
  changewater?: Text
}

/** `key` lists the kinds that are asked for. The web edition's request leaves the department out. */
export const getDataDictionary = (key: string, { department = true } = {}) =>
  postMis<DictionaryEntry[]>('userInfo/getDataDictionary', {
    ...identity(),
    ...(department && { deptNo: storedText('deptNo') }),
    key,
  })

/** `sender` stands in where the signed-in user isn't the one to name. */
export const updClientInfo = (change: FieldChange, sender: { ltdNo?: Text } = {}) => {
  const { clientId, fieldName, oldValue, newValue } = change
  const body = { ...identity(), ...sender, clientId, fieldName, oldValue, newValue }
  return postMis('userInfo/updClientInfo', body)
}

export const getClientInfos = (clientId: Text, options: { isSplit?: 1 } = {}) => {
  const { appId: appID, ltdNo, userNo } = identity() // this request spells it so
  const body = { appID, ltdNo, userNo, ...options, page: 1, pageNum: 1, clientId }
  return postMis<ClientInfo[]>('userInfo/getClientInfos', body)
}
