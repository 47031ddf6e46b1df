import { identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { WaterFee } from './salary'
import type { StoredValue } from './StoredValue'

/** The server's fee for a reading that it has. */
export const queryfee = (reading: {
  clientId: StoredValue
  copyId: StoredValue
  thisTo: StoredValue
  option?: '0'
}) => {
  const { clientId, copyId, thisTo, option } = reading
  const { ltdNo, userNo } = identity()
  return postMis<WaterFee>('AppManage/queryfee', {
    clientId,
    copyId,
    thisTo,
    ltdNo,
    userNo,
    option,
  })
}

/** A fee parameter; `xm` is the caption of the group that it belongs to. */
export type FeeParameter = Record<'rwid' | 'pam' | 'pan' | 'pav' | 'xm', string>

export const getCbjSysParams = () =>
  postMis<FeeParameter[]>(
    'appService/getCbjSysParams',
    { cby: storedText('userno'), cblx: '1' },
    '',
  )
