/*
 * Keeps open stop and restore tasks, and the customers whose water is off, as one part of the
 * world. The task route lists one of the two maps; the upload routes hand their map to close,
 * which adds an order or removes a reported task. The stopped set is kept apart from the tasks:
 * among these routes only stopAfterUpload changes it, and the fee list reads it. Closing a task
 * therefore doesn't change a customer's shown state.
 */
import { Router } from 'express'
import type { ArrearsRow } from '../../src/api/arrears'
import type { SupplyTask } from '../../src/api/waterSupply'
import { mis, Refusal, type Call } from '../strict'
import { utility, type Customer } from '../utility'
import { monthsAgo } from '../utility/calendar'
import type { World } from '../world'
import { customerOf, identity, reader } from './identity'

/** Water that is stopped, mostly for arrears, and runs again. */
const router = Router()
export default router

interface Supply {
  /** Tasks by their id, each for a customer. */
  toStop: Map<string, string>
  toRestore: Map<string, string>
  /** Customers whose water is off since they owed. */
  stopped: Set<string>
}

function supply(world: World): Supply {
  return world.part('water supply', () => {
    // Ids are turned into text here because the set and the maps are later compared with text.
    const owing = utility(world)
      .customersOf('1001')
      .filter(({ arrearsNum }) => Number(arrearsNum) > 1)
      .map(({ clientId }) => String(clientId))
    // Numbers the customers in a row: tasks(4000, ['a', 'b']) maps '4000' to 'a' and '4001' to
    // 'b'.
    const tasks = (first: number, ids: string[]) =>
      new Map(ids.map((id, index) => [String(first + index), id]))
    // The first six customers are to be stopped, the next three to be restored. The stopped set
    // holds those three and up to two more, so each restore task starts with a customer whose
    // water is off. With fewer customers the slices just come out shorter.
    return {
      toStop: tasks(4000, owing.slice(0, 6)),
      toRestore: tasks(5000, owing.slice(6, 9)),
      stopped: new Set(owing.slice(6, 11)),
    }
  })
}

/**
 * The last key depends on the type, so a task carries either a stop id or a restore id. The
 * current reading is made up as the previous one plus 3: 120 gives 123.
 */
const taskOf = (customer: Customer, id: string, type: string): SupplyTask => ({
  户号: customer.clientId,
  户名: customer.clientName,
  地址: customer.address,
  任务生成日期: monthsAgo(0, 1),
  口径: customer.cliber,
  表身号: customer.meterNo,
  上期行至: customer.preTo,
  本期行至: Number(customer.preTo) + 3,
  手机号码: customer.mobileNo || '空',
  [type === '1' ? '停水id' : '复水id']: id,
})

router.post(
  '/meterService/getMeterStopOpenTask',
  mis(
    (call) => {
      // A missing cardNo or address becomes an empty text, which each task contains, so that
      // filter then keeps everything.
      const { type, cardNo = '', address = '', meterReader } = call.body
      reader(call, meterReader)
      // Type '1' lists the tasks to stop; any other type lists those to restore.
      const { toStop, toRestore } = supply(call.world)
      return [...(type === '1' ? toStop : toRestore)]
        .map(([id, clientId]) => taskOf(customerOf(call, clientId), id, type))
        .filter((task) => String(task.户号).includes(cardNo))
        .filter((task) => String(task.地址).includes(address))
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        meterReader: 'filled',
        timestamp: 'text?',
        type: 'filled',
        cardNo: 'text?',
        address: 'text?',
      },
    },
  ),
)

/** Without an id it is an order; with one, the report of a task that is still open. */
function close(call: Call, tasks: Map<string, string>, id: string): void {
  // The customer is looked up before either map is touched.
  customerOf(call, call.body.cardNo)
  // The id must belong to the customer sent. A reported task has left the map, so a second report
  // finds undefined and is refused too.
  if (id && tasks.get(id) !== call.body.cardNo) throw new Refusal('任务不存在或已完成')
  if (id) tasks.delete(id)
  else tasks.set(String(6000 + tasks.size), call.body.cardNo)
}

/**
 * What both reports share; each adds its own id, time and reason.
 */
const change = { ...identity, cardNo: 'filled', meterReader: 'text', timestamp: 'text' } as const

router.post(
  '/meterService/uploadStopMeterInfo',
  mis((call) => close(call, supply(call.world).toStop, call.body.stopId), {
    encoding: 'json',
    fields: {
      ...change,
      stopId: 'text',
      stopReason: 'text',
      stopWay: 'filled',
      meterBottom: 'text',
      stopTime: 'filled',
      meterPhotoAddr: 'text?',
    },
  }),
)
router.post(
  '/meterService/uploadOpenMeterInfo',
  mis((call) => close(call, supply(call.world).toRestore, call.body.openId), {
    encoding: 'json',
    fields: { ...change, openId: 'text', openTime: 'filled', openReason: 'text?' },
  }),
)

router.post(
  '/copy/getFeeListArray',
  mis(
    (call) => {
      const { feeStatus, clientId, sheetNo } = call.body
      reader(call, call.body.userNo)
      const { stopped } = supply(call.world)
      // A clientId decides alone; only without it does sheetNo narrow the list, and an empty
      // sheetNo keeps all. Status '3' then takes the stopped customers, even one without arrears,
      // and other values take those with arrearsNum above 0. The index behind djs counts the rows
      // left after filtering: the first shows '8秒', the third '2时14分5秒'.
      return utility(call.world)
        .customersOf('1001')
        .filter((customer) =>
          clientId ? customer.clientId === clientId : !sheetNo || customer.sheetNo === sheetNo,
        )
        .filter((customer) =>
          feeStatus === '3'
            ? stopped.has(String(customer.clientId))
            : Number(customer.arrearsNum) > 0,
        )
        .map((customer, index): ArrearsRow => ({
          clientId: customer.clientId,
          clientName: customer.clientName,
          address: customer.address,
          meteraddress: customer.sbwz,
          linkPhone: customer.linkPhone,
          money: customer.arrearsMoney,
          balance: customer.balance,
          isstopwater: stopped.has(String(customer.clientId)) ? '已停水' : '正常',
          waterPriceForm: '基本水费1.92+污水处理费0.95+水资源费0.20',
          djs: index ? `${index}时${index * 7}分5秒` : '8秒',
        }))
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        feeStatus: 'filled',
        clientId: 'text',
        startDate: 'text',
        endDate: 'text',
        sheetNo: 'text?',
      },
    },
  ),
)
router.post(
  '/copy/stopAfterUpload',
  mis<{ param: { clientId: string; syscode: number }[] }>(
    (call) => {
      const { stopped } = supply(call.world)
      // Entries apply in order, so the last one wins when a customer appears twice. Repeating a
      // state changes nothing, as a set holds each customer once.
      for (const { clientId, syscode } of call.body.param) {
        if (syscode === 1) stopped.add(clientId)
        else stopped.delete(clientId)
      }
    },
    {
      encoding: 'json',
      fields: { ...identity, param: [{ clientId: 'filled', syscode: 'number', stopWay: 'text?' }] },
    },
  ),
)
