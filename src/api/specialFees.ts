import type { StoredValue } from '@/common/stored'
import { byNumber, identity, postMis } from '@/http/mis'

/** Somebody asks to reckon a customer's charges in another way. */
export type SpecialRequest = Partial<
  Record<
    | ('clientid' | 'clientname' | 'clientaddr')
    | ('requestid' | 'dealtype' | 'requestman' | 'requestdate' | 'requestreason')
    | ('requestwater' | 'requestmoney' | 'requestlatefee'),
    StoredValue
  >
>

export const specialinfo = (asked: {
  specialType: string
  requestBeginDate: string
  requestEndDate: string
}) => {
  const { appId, ltdNo } = identity()
  const body = { appId, ltdNo, ...asked }
  return byNumber(postMis<SpecialRequest[] | ''>('fee/specialinfo', body, 'json', { once: false }))
}

export interface RequestDecision {
  clientId: StoredValue
  requestId: StoredValue
  dealType: StoredValue
  /** "1" agreed, "0" not. */
  dealResult: string
  dealRemark?: string
}

export const dealspecial = (decision: RequestDecision) => {
  const { appId, ltdNo } = identity()
  return byNumber(postMis('fee/dealspecial', { appId, ltdNo, ...decision }))
}
