import { postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'

export interface ClockIn {
  address: string
  checkWorkDate: string
  clockTime: string
  latitude: number
  longitude: number
  equipmentId: string
  signType: '签到' | '签退'
}

export const checkWork = (clockIn: ClockIn) =>
  postMis('AppManage/checkWork', { userNo: storedText('userno'), ...clockIn })
