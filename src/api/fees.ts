import { withNulls, type StoredValue } from '@/common/stored'
import { byNumber, identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { WaterFee } from './salary'

/** The server's fee for a reading that it has. */
export const queryfee = (reading: {
  clientId: StoredValue
  copyId: StoredValue
  thisTo: StoredValue
  option?: '0'
}) => {
  const { clientId, copyId, thisTo, option } = reading
  const { ltdNo, userNo } = identity()
  const read = withNulls({ clientId, copyId, thisTo })
  return postMis<WaterFee>('AppManage/queryfee', { ...read, ltdNo, userNo, option })
}

export interface EstimatedFee {
  当期费用总金额?: StoredValue
}

/** What a reading that the server hasn't got yet would cost. */
export const queryFee = (reading: Record<'clientId' | 'copyId' | 'thisTo', StoredValue>) => {
  const { ltdNo, userNo } = identity()
  const body = { ...withNulls(reading), ltdNo, userNo }
  return byNumber(postMis<EstimatedFee[]>('createwater/queryfee', body))
}

/** A bill that a customer got. */
export interface Bill {
  clientId?: StoredValue
  clientName?: StoredValue
  feeDate?: StoredValue
  /** "欠费" as long as it isn't paid. */
  feeStatus?: StoredValue
  waterState?: StoredValue
  thisCopyDate?: StoredValue
  /** The reading: some servers spell it one way, some the other. */
  thisTO?: StoredValue
  thisTo?: StoredValue
  preTo?: StoredValue
  netReceiptsWater?: StoredValue
  waterFee?: StoredValue
  money?: StoredValue
  penalty?: StoredValue
  writeOffDate?: StoredValue
  /** File ids of the reading's photos, joined by ",". */
  picno?: StoredValue
}

/** Some requests spell the app's id so. */
function spelledIdentity() {
  const { appId: appID, ltdNo, userNo } = identity()
  return { appID, ltdNo, userNo }
}

/** The customer's bills of these days (20260301), paid or not. */
export const getFeeBills = (
  clientId: StoredValue,
  startDate: string,
  endDate: string,
  spelling: 'appId' | 'appID' = 'appId',
) => {
  const sender = spelling === 'appID' ? spelledIdentity() : identity()
  return postMis<Bill[]>('copy/getFeeList', {
    ...sender,
    clientId,
    startDate,
    endDate,
    feeStatus: 2,
  })
}

/** What a customer paid and what it was used for. */
export interface Payment {
  comeEarn?: StoredValue
  expentEarn?: StoredValue
  thisMoney?: StoredValue
  descrJs?: StoredValue
  payDate?: StoredValue
}

export const getCardnoFeeList = (clientId: StoredValue) =>
  postMis<Payment[]>('AppManage/getCardnoFeeList', { ...spelledIdentity(), clientId })

/** A call on a customer who owes. */
export interface CollectionVisit {
  cardName?: StoredValue
  picNo?: StoredValue
  remiderTime?: StoredValue
  userName?: StoredValue
  remidermethod?: StoredValue
  reark?: StoredValue
}

export const queryEmptyTaskList = (clientId: StoredValue) =>
  postMis<CollectionVisit[]>('AppManage/queryEmptyTaskList', { ...spelledIdentity(), clientId })

/** Reports such a call that nobody had ordered; the photos by their names, joined by ",". */
export const emptyTaskFeeUpload = (
  visit: Record<'clientId' | 'clientName', StoredValue> & { photoFile: string; remark?: string },
) => {
  const { clientId, clientName, photoFile, remark } = visit
  const told = { clientId, clientName, photoFile, remark }
  return postMis('AppManage/emptyTaskFeeUpload', { ...spelledIdentity(), ...told })
}

/** A fee parameter; `xm` is the caption of the group that it belongs to. */
export type FeeParameter = Record<'rwid' | 'pam' | 'pan' | 'pav' | 'xm', string>

export const getCbjSysParams = () =>
  postMis<FeeParameter[]>(
    'appService/getCbjSysParams',
    { cby: storedText('userno'), cblx: '1' },
    '',
  )
