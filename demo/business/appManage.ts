import { Router } from 'express'
import { mis, Refusal } from '../strict'
import { utility, usageOf } from '../utility'
import type { World } from '../world'
import { customerOf, reader } from './identity'
import { bill } from './salary'

/** `AppManage/…`: attendance, who may take positions, the fee of a reading. */
export function appManage(): Router {
  const router = Router()
  router.post(
    '/checkWork',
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
  router.post(
    '/getCopyMeterNums',
    mis(
      (call) => {
        const { userno } = reader(call, call.body.userNo)
        return [{ totalNum: utility(call.world).customersOf(userno).length }]
      },
      { encoding: 'json', fields: { userNo: 'filled' } },
    ),
  )
  router.post(
    '/getCopyUserList',
    mis(
      ({ world }) =>
        world.staff
          .filter((one) => utility(world).booksOf(one.userno).length)
          .map(({ name, account, userno }) => ({ username: name, loginname: account, userno })),
      { encoding: 'form', fields: {} },
    ),
  )
  router.post(
    '/installUser',
    mis<PositionSetting[]>(({ world, body }) => positionSettings(world, body), {
      encoding: 'json',
      fields: [
        {
          insState: 'number',
          userNo: 'filled',
          userno: 'text?',
          username: 'text?',
          loginname: 'text?',
          operator: 'text?',
          checked: 'any?',
          show: 'number?',
        },
      ],
    }),
  )
  router.post(
    '/queryfee',
    mis(
      (call) => {
        const { clientId, thisTo, userNo } = call.body
        reader(call, userNo)
        const customer = customerOf(call, clientId)
        const usage = usageOf(customer, Number(thisTo))
        return { ...bill(customer, usage), thisTo: usage }
      },
      {
        encoding: 'json',
        fields: {
          clientId: 'filled',
          copyId: 'filled',
          thisTo: 'number',
          ltdNo: 'text',
          userNo: 'filled',
          option: 'number?',
        },
      },
    ),
  )
  return router
}

/** 0 lets a reader take readings by position, 1 ends it, 2 asks who may. */
interface PositionSetting {
  insState: number | string
  userNo: string
}

function positionSettings(world: World, changes: PositionSetting[]): PositionSetting[] {
  const allowed = world.part('readers by position', () => new Map<string, PositionSetting>())
  for (const change of changes) {
    if (Number(change.insState) === 0) allowed.set(String(change.userNo), change)
    if (Number(change.insState) === 1) allowed.delete(String(change.userNo))
  }
  return changes.flatMap(({ userNo }) => allowed.get(String(userNo)) ?? [])
}
