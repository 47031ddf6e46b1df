import { postMis } from '@/http/mis'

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

export const getCopyUserList = () => postMis<CopyUser[]>('AppManage/getCopyUserList', {}, '')

export const installUser = (readers: PositionReading[]) =>
  postMis<unknown[]>('AppManage/installUser', readers)
