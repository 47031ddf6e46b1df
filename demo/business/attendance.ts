import { Router } from 'express'
import { mis, Refusal } from '../strict'
import { reader } from './identity'

const router = Router()
export default router

router.post(
  '/AppManage/checkWork',
  mis(
    (call) => {
      const { userNo, signType, clockTime, checkWorkDate } = call.body
      reader(call, userNo)
      if (!['签到', '签退'].includes(signType)) throw new Refusal('打卡类型不正确')
      if (!/^\d\d:\d\d:\d\d$/.test(clockTime)) throw new Refusal('打卡时间格式不正确')
      if (!/^\d{4}-\d\d-\d\d$/.test(checkWorkDate)) throw new Refusal('打卡日期格式不正确')
    },
    {
      encoding: 'json',
      fields: {
        userNo: 'filled',
        address: 'text',
        checkWorkDate: 'filled',
        clockTime: 'filled',
        latitude: 'number',
        longitude: 'number',
        equipmentId: 'text',
        signType: 'filled',
      },
    },
  ),
)
