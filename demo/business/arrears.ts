import { Router } from 'express'
import type { OwedPeriod, VisitReply } from '../../src/api/arrears'
import type { arrearsTaskColumns } from '../../src/common/sqllite_utils/schema/downloadColumns'
import { mis, Refusal, Reply, type Call } from '../strict'
import { utility, type Customer } from '../utility'
import { billsOf } from '../utility/bills'
import type { World } from '../world'
import { customerOf, identity, reader } from './identity'

/** Whom to remind of his debts, and what came of it. Lists travel as JSON text. */
const router = Router()
export default router

/** The reminders that were taken to their customers. */
const visited = (world: World) => world.part('arrears visits', () => new Set<number>())

function remindersOf(call: Call<{ userNo: string }>): Reminder[] {
  const { userno } = reader(call, call.body.userNo)
  return utility(call.world)
    .customersOf(userno)
    .filter((customer) => Number(customer.arrearsNum) > 1)
    .map((customer, index) => reminder(customer, 60001 + index, visited(call.world)))
}

interface Named<Param> {
  userNo: string
  param: Param[]
}

function namedReminder(call: Call<Named<{ remiderid: unknown }>>): Reminder {
  const [{ remiderid }] = call.body.param
  const found = remindersOf(call).find(({ reminderid }) => Number(reminderid) === Number(remiderid))
  if (!found) throw new Refusal('催费任务不存在')
  return found
}

router.post(
  ['/fee/getReminderFeeData', '/fee/getReminderFeeDataNew'],
  mis((call: Call<{ userNo: string }>) => JSON.stringify(remindersOf(call)), {
    encoding: 'json',
    fields: identity,
  }),
)

/** Its code tells it: 0 paid, 1 not. */
router.post(
  '/fee/getReminderFeeState',
  mis(
    (call: Call<Named<{ clientId: string }>>) => {
      const bills = billsOf(customerOf(call, call.body.param[0].clientId))
      return new Reply({ code: bills.some(({ state }) => state === '欠费') ? 1 : 0 })
    },
    { encoding: 'json', fields: { ...identity, param: [{ clientId: 'filled' }] } },
  ),
)

router.post(
  '/fee/getReminderFeeDetail',
  mis(
    (call: Call<Named<{ remiderid: unknown }>>) => {
      const owed = billsOf(customerOf(call, namedReminder(call).clientid)).filter(
        ({ state }) => state === '欠费',
      )
      return JSON.stringify(
        owed.map(({ feeDate, usage, money, thisTo }): OwedPeriod => ({
          fyrq: `${feeDate} 00:00:00`,
          sssl: usage,
          je: money,
          znj: (Number(money) * 0.01).toFixed(2),
          bqxz: thisTo,
        })),
      )
    },
    { encoding: 'json', fields: { ...identity, param: [{ remiderid: 'filled' }] } },
  ),
)

router.post(
  ['/fee/reminderFeeUpload', '/fee/reminderFeeUploadNew'],
  mis(
    (call: Call<Named<{ remiderid: unknown }>>) => {
      visited(call.world).add(Number(namedReminder(call).reminderid))
      return new Reply<VisitReply>({ code: 200, msg: 1 })
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        param: [
          {
            remiderid: 'filled',
            remindResult: 'text',
            photofile: 'text',
            remiderUser: 'filled',
            SYSCODE: 'text',
            cardno: 'filled',
            remidermode: 'filled',
          },
        ],
      },
    },
  ),
)

type Reminder = Record<(typeof arrearsTaskColumns)[number], string | number | null>

function reminder(customer: Customer, reminderid: number, visited: Set<number>): Reminder {
  const owed = Number(customer.arrearsMoney)
  return {
    reminderid,
    clientid: customer.clientId,
    clientname: customer.clientName,
    address: customer.address,
    sheetno: customer.sheetNo,
    sheetname: customer.sheetName,
    meterid: customer.copyMeterId,
    thisto: customer.preTo,
    userstate: customer.userState,
    watertype: customer.waterType,
    taxname: customer.clientName,
    arrearscount: customer.arrearsNum,
    arrearsmoney: owed.toFixed(2),
    arrearliquidated: (owed * 0.03).toFixed(2),
    isupload: Number(visited.has(reminderid)),
    finished: Number(visited.has(reminderid)),
    hostphone: customer.linkPhone,
    practicalwater: customer.lastWaterNum,
    stopsign: customer.stopWaterFlag,
    mobilephone: customer.mobileNo,
  }
}
