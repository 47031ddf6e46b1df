import { identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { WaterFee } from './salary'
import type { StoredValue } from './StoredValue'

export interface ClockIn {
  address: string
  checkWorkDate: string
  clockTime: string
  latitude: number
  longitude: number
  equipmentId: string
  signType: '签到' | '签退'
}

export interface CopyUser {
  username: string
  loginname: string
  userno: string
}

/** 0 and 1 switch a reader's position check off and on, 2 asks for its records. */
export interface PositionReading extends Partial<CopyUser> {
  insState: 0 | 1 | 2
  userNo: string
  /** The account that changes the setting. */
  operator?: string
  checked?: 'true' | false | 0
  /** 1 for a reader whose switch was touched. */
  show?: 0 | 1
}

export const checkWork = (clockIn: ClockIn) =>
  postMis('AppManage/checkWork', { userNo: storedText('userno'), ...clockIn })

export const getCopyMeterNums = () =>
  postMis<{ totalNum: number }[]>('AppManage/getCopyMeterNums', { userNo: storedText('userno') })

export const getCopyUserList = () => postMis<CopyUser[]>('AppManage/getCopyUserList', {}, '')

export const installUser = (readers: PositionReading[]) =>
  postMis<unknown[]>('AppManage/installUser', readers)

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
