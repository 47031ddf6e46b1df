/*
 * Hands out tasks to change or remove meters and takes them back when they are done. tasksOf makes
 * one list per user and kind of work from the customers that fit, and keeps it in the world.
 * getDisassemblyTask filters and pages such a list, while both upload routes go through close,
 * which takes the finished task out of it. A change may also write the new meter to the customer
 * record, which other routes then see; a removal leaves that record as it is.
 */
import { Router } from 'express'
import type { MeterTask } from '../../src/api/meterTasks'
import { mis, Refusal, type Call } from '../strict'
import { utility, type Customer } from '../utility'
import { monthsAgo } from '../utility/calendar'
import type { World } from '../world'
import { customerOf, identity, pageOf, reader } from './identity'
import { update } from '../update'

/** Meters to change and to remove. */
const router = Router()
export default router

type Work = 'change' | 'dismantle' | 'QF' | 'QT'

/** Why a meter is changed, by the type of the task. */
const changes: Kind['why'] = [
  ['1', '到期更换'],
  ['2', '表停'],
  ['1', '到期更换'],
  ['FJ', '表前阀门与水表复检'],
  ['4', '小区改造'],
  ['FZ', '玻璃破损'],
  ['KF', 'KF'],
]
const removals: Kind['why'] = [
  ['3', '拆迁'],
  ['1', '用户申请'],
  ['4', '长期无人'],
]

/**
 * One kind of work: `first` is where its task numbers start, `fits` picks the customers by record
 * or by place in the reader's list, and `why` holds the reasons that are dealt out in turn.
 */
interface Kind {
  first: number
  /** Whose meters they are. */
  fits(customer: Customer, place: number): boolean
  why: [type: string, reason: string][]
}

/**
 * Matches the exact number of periods: a customer with 4 in arrears gets a QF task but no QT task,
 * which asks for 3.
 */
const owes = (periods: number) => (customer: Customer) => customer.arrearsNum === periods

const kinds: Record<Work, Kind> = {
  change: { first: 30000, fits: (_, place) => place % 17 === 2, why: changes },
  dismantle: { first: 40000, fits: (_, place) => place % 41 === 5, why: removals },
  QF: { first: 50000, fits: owes(4), why: [['QF', '欠费销户']] },
  QT: { first: 60000, fits: owes(3), why: [['QT', '欠费停水']] },
}

/** The installer works where another reader reads. */
const areas: Record<string, string> = { 1005: '1002' }

/**
 * The number joins the kind, the last digit of the user number and the index: change task 3 of
 * user 1005 is 30000 + 5000 + 3 = 35003. Users whose numbers end in different digits stay apart
 * while a list holds no more than 1000 tasks.
 */
function makeTask(customer: Customer, index: number, work: Work, userNo: string) {
  const { first, why } = kinds[work]
  // Starts over after the last reason: with the seven reasons for a change, index 7 takes the
  // first again.
  const [type, reason] = why[index % why.length]
  return {
    // Nobody else's tasks bear these numbers.
    id: first + 1000 * (Number(userNo) % 10) + index,
    clientId: String(customer.clientId),
    clientName: customer.clientName,
    address: customer.address,
    sheetNo: String(customer.sheetNo),
    assignDate: `${monthsAgo(1, 20 - (index % 9))} 08:${10 + (index % 40)}:00`,
    taskDate: monthsAgo(1, 5),
    caliber: customer.cliber,
    linktel: customer.linkPhone,
    phone: customer.mobileNo ?? '',
    oldMeterNo: String(customer.meterNo),
    oldTo: Number(customer.preTo) + 3,
    copymeterno: customer.copyMeterId,
    reason,
    type,
    remark: index % 4 ? '' : '井盖较重',
    userNo,
    isupload: 0,
    finished: 0,
    model: '1',
    meterType: customer.meterType,
    newmeterno: '',
    newto: 0,
    picno: '',
  } satisfies Required<MeterTask>
}

/**
 * The list belongs to the user who asks, even where `areas` lends him another reader's customers:
 * 1005 gets those of 1002, under task numbers of his own. close removes tasks from this same
 * array, so it must outlive the request.
 */
function tasksOf(world: World, userNo: string, work: Work) {
  return world.part(`meter tasks ${work} of ${userNo}`, () => {
    const customers = utility(world)
      .customersOf(areas[userNo] ?? userNo)
      .filter(kinds[work].fits)
    // One of them has two meters to change.
    const all = work === 'change' ? [...customers, ...customers.slice(0, 1)] : customers
    // Indexes are given once, before any task is closed, so the remaining tasks keep their
    // numbers. The repeated customer stands last and gets a number of its own.
    return all.map((customer, index) => makeTask(customer, index, work, userNo))
  })
}

const conditions = { sheetNo: 'text?', clientId: 'text?', address: 'text?' } as const

router.post(
  '/meterService/getDisassemblyTask',
  mis(
    (call) => {
      const { taskType, type, userNo, page, pagenum, meterNo = '' } = call.body
      reader(call, userNo)
      // Task types 1 and 4 name the work themselves; for other types the `type` member must, as
      // 'QF' or 'QT' does. If that is absent too, the check below refuses the request.
      const work = { 1: 'change', 4: 'dismantle' }[taskType] ?? type
      if (!(work in kinds)) throw new Refusal('任务类型不存在')
      const names = Object.keys(conditions) as (keyof typeof conditions)[]
      // Conditions left out become '' and match every task; the others match any part of the
      // value. The meter number is filtered separately because the request calls it meterNo and
      // the task oldMeterNo.
      const found = tasksOf(call.world, userNo, work as Work)
        .filter((task) => names.every((name) => `${task[name]}`.includes(call.body[name] ?? '')))
        .filter(({ oldMeterNo }) => oldMeterNo.includes(meterNo))
      return pageOf(found, page, pagenum)
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        appId: 'uuid?',
        appID: 'uuid?',
        taskType: 'number',
        type: 'text?',
        meterNo: 'text?',
        ...conditions,
        page: 'number',
        pagenum: 'number',
        issplitpage: 'text?',
      },
    },
  ),
)

/** Takes a task off the lists. A server that hears of it twice has it already. */
function close(call: Call, works: Work[]): Customer {
  const { id, clientId, userNo } = call.body
  // A removal doesn't say which of its lists the task is on, so they are searched in turn and the
  // first match wins. Number and customer must both agree.
  for (const work of works) {
    const tasks = tasksOf(call.world, userNo, work)
    const index = tasks.findIndex((task) => `${task.id}` === `${id}` && task.clientId === clientId)
    if (index < 0) continue
    tasks.splice(index, 1)
    return customerOf(call, clientId)
  }
  // A task already closed is gone from its list, so a second report of it is refused here.
  throw new Refusal('任务不存在或已完成')
}

const done = {
  ...identity,
  clientId: 'filled',
  id: 'filled',
  oldMeterNo: 'text',
  oldTo: 'text?',
  remark: 'text',
  photoFile: 'text',
} as const

router.post(
  '/meterService/uploadChgMeterInfo',
  mis(
    (call) => {
      const { clientId, newMeterNo, newTo, oldTo, chDate } = call.body
      // Runs before close, so that a number in use elsewhere leaves the task open for another try.
      // The customer himself is left out of the search, since he may keep his meter.
      const owner = utility(call.world)
        .everybody()
        .find((customer) => customer.clientId !== clientId && `${customer.meterNo}` === newMeterNo)
      if (owner) throw new Refusal(`新表身号 ${newMeterNo} 已被用户 ${owner.clientId} 使用`)
      const customer = close(call, ['change'])
      // With no new number, or the same one, the task is closed but the customer record stays
      // unchanged.
      if (!newMeterNo || newMeterNo === `${customer.meterNo}`) return
      // The consumption booked is the old meter's reading less the new one's start: oldTo 120 and
      // newTo 0 give "120".
      update(customer, {
        userState: '04:换表',
        meterNo: newMeterNo,
        oldTo,
        newTo,
        changewater: String(Number(oldTo) - Number(newTo)),
        ztrq: chDate,
      })
    },
    {
      encoding: 'json',
      fields: {
        ...done,
        appId: 'uuid?',
        chType: 'filled',
        chDate: 'filled',
        newMeterNo: 'text',
        newTo: 'text',
        caliber: 'text',
        factory: 'text?',
        meterType: 'text?',
        model: 'text?',
        gpspoint: 'text?',
        remoteNo: 'text?',
      },
    },
  ),
)
router.post(
  '/meterService/uploadRemoMeterInfo',
  mis((call) => void close(call, ['dismantle', 'QF', 'QT']), {
    encoding: 'json',
    // A task that was kept on the phone comes back with all of its columns.
    fields: { ...done, rmType: 'text', rmDate: 'filled', '*': 'any?' },
  }),
)
