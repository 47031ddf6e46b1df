import { edition } from '@/config/editions'
import { identity, postMis } from '@/http/mis'

/** The customers in arrears whom the user is to visit, as the JSON text of a list. */
export function getReminderFeeData() {
  const { appId, userNo, ltdNo } = identity()
  return postMis<string>(edition.arrearsPath, { appId, userNo, ltdNo })
}
