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

/** What a reading that the server hasn't got yet would cost. */
export const estimateFee = (reading: Record<'clientId' | 'copyId' | 'thisTo', StoredValue>) => {
  const { ltdNo, userNo } = identity()
  const body = { ...reading, ltdNo, userNo }
  return postMis<{ 当期费用总金额?: StoredValue }[]>('createwater/queryfee', body)
}

/** A bill that a customer got. */
export interface Bill {
  clientId?: StoredValue
  clientName?: StoredValue
  feeDate?: StoredValue
  netReceiptsWater?: StoredValue
  money?: StoredValue
}

/** The customer's bills of these days (20260301), paid or not. */
export const getFeeList = (clientId: StoredValue, startDate: string, endDate: string) =>
  postMis<Bill[]>('copy/getFeeList', {
    ...identity(),
    clientId,
    startDate,
    endDate,
    feeStatus: 2,
  })

/** A fee parameter; `xm` is the caption of the group that it belongs to. */
export type FeeParameter = Record<'rwid' | 'pam' | 'pan' | 'pav' | 'xm', string>

export const getCbjSysParams = () =>
  postMis<FeeParameter[]>(
    'appService/getCbjSysParams',
    { cby: storedText('userno'), cblx: '1' },
    '',
  )
