import { edition } from '@/config/editions'
import { identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'

/** The customers in arrears whom the user is to visit, as the JSON text of a list. */
export function getReminderFeeData() {
  const { appId, userNo, ltdNo } = identity()
  return postMis<string>(edition.arrearsPath, { appId, userNo, ltdNo })
}

/** A fee parameter; `xm` is the caption of the group that it belongs to. */
export type FeeParameter = Record<'rwid' | 'pam' | 'pan' | 'pav' | 'xm', string>

export const getCbjSysParams = () =>
  postMis<FeeParameter[]>(
    'appService/getCbjSysParams',
    { cby: storedText('userno'), cblx: '1' },
    '',
  )
