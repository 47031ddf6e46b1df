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

/** A second one is refused, and that refusal would hide that the first has arrived. */
export const checkWork = (clockIn: ClockIn) =>
  postMis('AppManage/checkWork', { userNo: storedText('userno'), ...clockIn }, 'json', {
    once: true,
  })
