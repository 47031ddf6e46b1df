import { Router } from 'express'
import { mis } from '../strict'
import { usageOf, utility, type Customer } from '../utility'
import { feeOf, feeParameters } from '../utility/fees'
import { customerOf, identity, reader } from './identity'

/** What a reading costs, and the prices by which the phone reckons it. */
const router = Router()
export default router

router.post(
  '/AppManage/queryfee',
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

router.post(
  '/createwater/queryfee',
  mis(
    (call) => {
      const { clientId, thisTo, userNo } = call.body
      reader(call, userNo)
      const customer = customerOf(call, clientId)
      return [{ 当期费用总金额: feeOf(customer, usageOf(customer, Number(thisTo))) }]
    },
    {
      encoding: 'json',
      fields: {
        clientId: 'filled',
        copyId: 'filled',
        thisTo: 'number',
        ltdNo: 'text',
        userNo: 'filled',
      },
    },
  ),
)

router.post(
  '/copy/getFeeList',
  mis(
    (call) => {
      const { clientId, endDate, userNo } = call.body
      reader(call, userNo)
      const customer = customerOf(call, clientId)
      // Nobody is billed before his meter was read.
      if (customer.finished !== 1) return []
      const usage = usageOf(customer, Number(customer.thisTO))
      const { clientName } = customer
      const money = feeOf(customer, usage)
      return [{ clientId, clientName, feeDate: endDate, netReceiptsWater: usage, money }]
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        clientId: 'filled',
        startDate: 'number',
        endDate: 'number',
        feeStatus: 'number',
      },
    },
  ),
)

router.post(
  '/appService/getCbjSysParams',
  mis(
    (call) => {
      const { userno } = reader(call, call.body.cby)
      return feeParameters(utility(call.world).customersOf(userno))
    },
    { encoding: 'form', fields: { cby: 'filled', cblx: 'number' } },
  ),
)

/** The bill for a usage, with what the customer owes from before. */
export function bill(customer: Customer, usage: number) {
  const thisFee = feeOf(customer, usage)
  const historyFee = String(customer.arrearsMoney)
  const owed = (Number(thisFee) + Number(historyFee)).toFixed(2)
  return { thisFee, historyFee, totalBalance: owed, totalAmount: owed }
}
