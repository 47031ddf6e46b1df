/*
 * Takes uploaded meter readings in two passes. The first, check, finds the customer and a possible
 * assignment for each reading and tells whether it is late, or throws a Refusal; the second, take,
 * writes to the customers. The second pass begins only when the whole packet has come through the
 * first. Both exported handlers work this way, but uploadOrRefuse also holds back main meters
 * whose sub-meter is unread and answers with their numbers.
 */
import type { Fields } from '../fields'
import type { RefusedCustomer } from '../../src/api/salary'
import { mis, Refusal, type Call, type Contract } from '../strict'
import { usageOf, utility, type Customer } from '../utility'
import { coded, entryOf } from '../utility/dictionary'
import { assignment } from './assignments'
import { customerOf, identity, reader } from './identity'
import { update } from '../update'

interface Reading {
  clientId: string
  preTo: string | null
  preCopyDate: string | null
  /**
   * Without it, the period is judged by preTo and preCopyDate.
   */
  copyId?: string | number
  thisTo: string
  thisCopyDate: string
  waterStatus: string
  taskType: number
  memoinfo: string
  gpspoint: string
  basicgpspoint?: string
  waterSupplement?: number | string | null
  extendId?: string
}

interface Packet {
  userNo: string
  param: Reading[]
}

/** What every reading carries, however it comes. */
const core: Fields = {
  clientId: 'filled',
  preTo: 'text',
  thisTo: 'number',
  preCopyDate: 'text',
  thisCopyDate: 'filled',
  waterStatus: 'text',
  taskType: 'number',
  memoinfo: 'text',
  photoFile: 'text',
  gpspoint: 'text',
}

/**
 * Both uploads carry these fields, but under different kinds: 'text?' in uploadCopyData, 'text' in
 * uploadOrRefuse.
 */
const more = [
  'basicpicno',
  'voiceFile',
  'videoFile',
  'waterSupplement',
  'nfccardid',
  'basicgpspoint',
  'extrateFee',
  'flag',
  'copyId',
  'copyMon',
  'checkManner',
]

/**
 * Gives all names one kind: each(['flag'], 'text') is { flag: 'text' }.
 */
const each = <T>(names: string[], kind: T) => Object.fromEntries(names.map((name) => [name, kind]))

function packet(reading: Fields): Contract {
  return { encoding: 'json', fields: { ...identity, param: [reading] } }
}

/** `copy/uploadCopyData`: readings, reviews and repeated readings; all are taken or none. */
export const uploadCopyData = mis<Packet>(
  (call) => {
    // The map ends before the first take, so a Refusal for the last reading still finds no
    // customer updated.
    const taken = call.body.param.map((reading) => check(call, reading))
    for (const one of taken) take(call, one)
  },
  packet({ ...core, ...each(more, 'text?' as const), extendId: 'text?' }),
)

/** `api/salary/hv/uploadCopyData`: names the customers whom it did not take. */
export const uploadOrRefuse = mis<Packet>(
  (call) => {
    const taken = call.body.param.map((reading) => check(call, reading))
    // From a late reading nothing is reckoned.
    const early = taken.filter(({ customer, late }) => !late && waitsForSubMeter(call, customer))
    // The held-back readings were settled before this loop, in which take sets finished to 1. A
    // main meter sent together with its unread sub-meter is therefore still held back, and can
    // pass when it is sent again.
    for (const one of taken) if (!early.includes(one)) take(call, one)
    if (early.length) return early.map(({ reading }): RefusedCustomer => ({ hh: reading.clientId }))
  },
  packet({ ...core, ...each(more, 'text' as const), totalFlag: 'text' }),
)

/**
 * '2027-01-05' and '2027-01-05 08:30:00' fit, '2027-1-5' doesn't.
 */
const moment = /^\d{4}-\d\d-\d\d( \d\d:\d\d:\d\d)?$/

/**
 * The first rule that fails decides the message. The customer must be assigned to the sending
 * reader, and an empty waterStatus passes. Task type 1 needs no assignment; with other types a
 * missing one is refused.
 */
function check(call: Call<Packet>, reading: Reading) {
  const user = reader(call, call.body.userNo)
  const customer = customerOf(call, reading.clientId)
  if (customer.copyUser !== user.userno)
    throw new Refusal(`户号 ${reading.clientId} 不是您的抄表任务`)
  if (!moment.test(reading.thisCopyDate)) throw new Refusal('本期抄表日期格式不正确')
  if (reading.waterStatus && !entryOf('waterstatus', reading.waterStatus))
    throw new Refusal(`用水状态 ${reading.waterStatus} 不存在`)
  const taskType = Number(reading.taskType)
  const assigned = assignment(call.world, user.userno, taskType, reading)
  if (taskType !== 1 && !assigned) throw new Refusal(`复核任务 ${reading.extendId ?? ''} 不存在`)
  // A reading with an assignment is never late, whatever its period.
  return { customer, reading, assigned, late: !assigned && !isForThisPeriod(customer, reading) }
}

/** A reading names its task; without that number its previous reading tells the period. */
function isForThisPeriod(customer: Customer, { copyId, preTo, preCopyDate }: Reading): boolean {
  // Compared as text, since the number 7 and '7' name the same task. In the other branch a missing
  // date and an empty one count as equal.
  if (copyId) return String(copyId) === String(customer.copyId)
  return (
    String(preTo) === String(customer.preTo) && (preCopyDate ?? '') === (customer.preCopyDate ?? '')
  )
}

/** The water behind a main meter can only be reckoned once the sub-meter before it has been read. */
function waitsForSubMeter({ world }: Call<Packet>, customer: Customer): boolean {
  // With totalstate '1' and copyNo 12, the customer waits while copyNo 11 on the same sheet has
  // finished 0. If there is no such neighbour, it doesn't wait.
  if (customer.totalstate !== '1') return false
  const neighbours = utility(world).customersIn(String(customer.sheetNo))
  const subMeter = neighbours.find((one) => one.copyNo === Number(customer.copyNo) - 1)
  return subMeter?.finished === 0
}

function take({ world }: Call<Packet>, taken: ReturnType<typeof check>): void {
  const { customer, reading, assigned, late } = taken
  // It only tells where the meter stood before: this period's task stays open.
  if (late) return utility(world).countFrom(customer, String(reading.thisTo))
  if (assigned) assigned.done = true
  const { thisTo, waterStatus, memoinfo, gpspoint, basicgpspoint } = reading
  const waterState = entryOf('waterstatus', waterStatus)?.pam
  // usageOf is reckoned before update changes the customer. A usage of 12 with a waterSupplement
  // of '3' gives byyl 15; null adds nothing. An empty status or basicgpspoint keeps the former
  // value, whereas an empty memoinfo or gpspoint clears it to null.
  update(customer, {
    thisTO: String(thisTo),
    byyl: usageOf(customer, Number(thisTo)) + Number(reading.waterSupplement ?? 0),
    waterState: waterState ? coded('waterstatus', waterState) : customer.waterState,
    memoInfo: memoinfo || null,
    gpspoint: gpspoint || null,
    basicgpspoint: basicgpspoint || customer.basicgpspoint,
    finished: 1,
    isupload: 1,
  })
}
