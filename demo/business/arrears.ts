import { Router } from 'express'
import type { arrearsTaskColumns } from '../../src/common/sqllite_utils/schema/downloadColumns'
import { mis } from '../strict'
import { utility, type Customer } from '../utility'
import { identity, reader } from './identity'

/** Whom to remind of his debts, as JSON text. */
const router = Router()
export default router

router.post(
  ['/fee/getReminderFeeData', '/fee/getReminderFeeDataNew'],
  mis(
    (call) => {
      const { userno } = reader(call, call.body.userNo)
      const debtors = utility(call.world)
        .customersOf(userno)
        .filter((customer) => Number(customer.arrearsNum) > 1)
      return JSON.stringify(debtors.map(reminder))
    },
    { encoding: 'json', fields: identity },
  ),
)

type Reminder = Record<(typeof arrearsTaskColumns)[number], string | number | null>

function reminder(customer: Customer, index: number): Reminder {
  const owed = Number(customer.arrearsMoney)
  return {
    reminderid: 60001 + index,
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
    isupload: 0,
    finished: 0,
    hostphone: customer.linkPhone,
    practicalwater: customer.lastWaterNum,
    stopsign: customer.stopWaterFlag,
    mobilephone: customer.mobileNo,
  }
}
