/*
 * Plays the platform of remote meters: one address, where the query parameter `method` picks the
 * handler. Valve commands are kept per world and card number, and the log reads back what
 * `operateValue` stored. The handlers write their replies themselves, so `mis` adds no envelope of
 * its own, but it still checks the fields and turns a `Refusal` into `code` and `msg`.
 */
import { Router } from 'express'
import type { DayReading, RemoteMeter, ValveCommand } from '../../src/api/remoteMeters'
import type { MisReply } from '../../src/http/mis'
import { mis, Refusal } from '../strict'
import { utility } from '../utility'
import { monthsAgo } from '../utility/calendar'
import type { World } from '../world'

/** The platform of meters with a valve, at the address of another company. */
const router = Router()
export default router

/**
 * Maps a card number to its operator codes in the order they were sent; the last one decides the
 * valve's state.
 */
const open = (world: World) => world.part('valves', () => new Map<string, string[]>())

/**
 * Fields that each method demands, whatever else it asks for.
 */
const asked = {
  requestTime: 'filled',
  userNo: 'filled',
  appId: 'filled',
  cardNo: 'filled',
} as const

router.put('/remote-meters/Corvanet/device/netmetercmd.action', (request, response, next) => {
  // The app's own login must not travel to this service, so a request that carries it fails before
  // any method runs.
  if (request.headers.authorization)
    return response.status(400).json({ code: 400, msg: '收到了其他系统的登录信息' })
  const answer = methods[String(request.query.method)]
  if (answer) answer(request, response, next)
  else response.status(404).json({ code: 404, msg: '没有此方法' })
})

const methods: Record<string, ReturnType<typeof mis>> = {
  operateValue: mis(
    ({ world, body, response }) => {
      // Checked before storing, so that no commands pile up for a card number without a customer.
      if (!utility(world).customer(body.cardNo)) throw new Refusal('未找到该远传表')
      const commands = open(world).get(body.cardNo) ?? []
      open(world).set(body.cardNo, [...commands, body.operator])
      response.json({ code: 200, msg: 'SUCCESS' } satisfies MisReply)
    },
    {
      encoding: 'json',
      access: 'anyone',
      fields: { ...asked, operator: 'filled', userName: 'text' },
    },
  ),
  getOperateLog: mis(
    ({ world, body, response }) => {
      // After the commands '1' and '-1' the list shows 开阀 and then 关阀, and `clientName` below says
      // 关阀. A meter without commands has an empty list and counts as open.
      const commands = (open(world).get(body.cardNo) ?? []).map((operator): ValveCommand => ({
        cmd_status: '已执行',
        operator_desc: operator === '1' ? '开阀' : '关阀',
        operator_time: `${monthsAgo(0, new Date().getDate())} 09:30:00`,
      }))
      const answer: RemoteMeter = {
        code: 200,
        msg: 'SUCCESS',
        clientName: open(world).get(body.cardNo)?.at(-1) === '-1' ? '关阀' : '开阀',
        onlineTime: `${monthsAgo(0, 1)} 06:00:12`,
        factoryName: '清源智能',
        csq: 21,
        voltage: 3.6,
        magnetic: '正常',
        lowvoltage1: '正常',
        lowvoltage2: '正常',
        reflux: '正常',
        meterNo: utility(world).customer(body.cardNo)?.meterNo,
        imei: '866971030112345',
        imsi: '460040112345678',
        signStatus: '已注册',
        operator: '中国移动',
        data: commands,
      }
      response.json(answer)
    },
    { encoding: 'json', access: 'anyone', fields: asked },
  ),
  getDayDataLog: mis(
    ({ world, body, response }) => {
      const customer = utility(world).customer(body.cardNo)
      if (!customer) throw new Refusal('未找到该远传表')
      // One reading for each day of the current month up to today, rising by 1 a day. On the 5th,
      // a last reading of 1200 gives 1200 to 1204.
      const days = Array.from({ length: new Date().getDate() }, (_, index): DayReading => ({
        freeze_date: monthsAgo(0, index + 1),
        meter_id: `NB${customer.meterNo}`,
        factory_name: '清源智能',
        addr: customer.address,
        meter_no: customer.meterNo,
        meter_num: Number(customer.preTo) + index,
      }))
      // Dates are compared as texts, both ends included, which follows the calendar only for
      // padded forms such as 2027-01-05.
      const data = days.filter(
        ({ freeze_date }) => freeze_date! >= body.startDate && freeze_date! <= body.endDate,
      )
      response.json({ code: 200, msg: 'SUCCESS', data } satisfies MisReply<DayReading[]>)
    },
    {
      encoding: 'json',
      access: 'anyone',
      fields: { ...asked, endDate: 'filled', startDate: 'filled' },
    },
  ),
}
