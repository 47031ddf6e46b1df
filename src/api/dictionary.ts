import type { DictionaryEntry } from '@/common/dictionary'
import { thisArea } from '@/config/thisArea'
import { identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'

/** `key` lists the kinds that are asked for. The web edition's request leaves the department out. */
export const getDataDictionary = (key: string, { department = true } = {}) =>
  postMis<DictionaryEntry[]>('userInfo/getDataDictionary', {
    ...identity(),
    ...(department && { deptNo: storedText('deptNo') }),
    key,
  })

/** A city with its districts and their streets. */
export interface CityAddresses {
  addressCity: string
  countyList: { address_county: string; townList: { address_town: string }[] }[]
}

/** The standard addresses of the utility's county: the first city holds them all. */
export const getAddressNormList = () =>
  postMis<CityAddresses[]>('api/address-norm/getAddressNormList', {
    countyName: thisArea.countyName,
  })
