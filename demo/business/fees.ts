import { Router } from 'express'
import type { Bill, CollectionVisit, EstimatedFee, Payment } from '../../src/api/fees'
import type { WaterFee } from '../../src/api/salary'
import { mis, Refusal, type Call } from '../strict'
import { usageOf, utility, type Customer } from '../utility'
import { billsOf } from '../utility/bills'
import { monthsAgo } from '../utility/calendar'
import { feeOf, feeParameters } from '../utility/fees'
import type { World } from '../world'
import { idOf } from './file'
import { customerOf, identity, reader } from './identity'
import { picturesOf } from './pictures'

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
      return bill(customer, usageOf(customer, Number(thisTo)))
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
    (call): EstimatedFee[] => {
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

const spelledSo = { appID: 'uuid', ltdNo: 'text', userNo: 'filled', clientId: 'filled' } as const

router.post(
  '/copy/getFeeList',
  mis(
    (call) => {
      const { clientId, startDate, endDate, userNo } = call.body
      reader(call, userNo)
      const customer = customerOf(call, clientId)
      const plain = (day: string) => day.replaceAll('-', '')
      return billsOf(customer)
        .filter(({ feeDate }) => plain(feeDate) >= startDate && plain(feeDate) <= endDate)
        .map((bill): Bill => ({
          clientId,
          clientName: customer.clientName,
          feeDate: bill.feeDate,
          feeStatus: bill.state,
          waterState: '正常',
          thisCopyDate: bill.feeDate,
          thisTO: bill.thisTo,
          preTo: bill.preTo,
          netReceiptsWater: bill.usage,
          waterFee: (Number(bill.money) * 0.7).toFixed(2),
          money: bill.money,
          penalty: bill.state === '欠费' ? (Number(bill.money) * 0.01).toFixed(2) : '0.00',
          writeOffDate: bill.paidOn,
          picno: bill.monthsBack > 3 ? '' : picturesOf(customer, bill.monthsBack).join(','),
        }))
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        appId: 'uuid?',
        appID: 'uuid?',
        clientId: 'filled',
        startDate: 'number',
        endDate: 'number',
        feeStatus: 'number',
      },
    },
  ),
)

/** Every bill that is settled was paid at once. */
router.post(
  '/AppManage/getCardnoFeeList',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      return billsOf(customerOf(call, call.body.clientId))
        .filter(({ paidOn }) => paidOn)
        .slice(0, 12)
        .map(({ money, paidOn }): Payment => ({
          comeEarn: money,
          expentEarn: money,
          thisMoney: '0.00',
          descrJs: '微信缴费',
          payDate: paidOn,
        }))
    },
    { encoding: 'json', fields: spelledSo },
  ),
)

interface Visit {
  clientId: string
  userNo: string
  photoFile: string
  remark?: string
}

const visits = (world: World) => world.part('visits without a task', () => [] as Visit[])

router.post(
  '/AppManage/queryEmptyTaskList',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      const customer = customerOf(call, call.body.clientId)
      const { clientName: cardName } = customer
      const made = visits(call.world).filter(({ clientId }) => clientId === customer.clientId)
      const today: CollectionVisit = {
        remiderTime: monthsAgo(0, new Date().getDate()),
        remidermethod: '现场催收',
      }
      const earlier: CollectionVisit = {
        cardName,
        picNo: picturesOf(customer, 2).join(','),
        remiderTime: monthsAgo(1, 22),
        userName: '苏婷',
        remidermethod: '电话催缴',
        reark: '用户答应月底前缴清',
      }
      return [
        ...made.map(({ userNo, photoFile, remark }): CollectionVisit => ({
          ...today,
          cardName,
          picNo: photoFile
            .split(',')
            .map((name) => idOf(call.world, name))
            .join(','),
          userName: call.world.staff.find(({ userno }) => userno === userNo)?.name,
          reark: remark,
        })),
        ...(Number(customer.arrearsNum) ? [earlier] : []),
      ]
    },
    { encoding: 'json', fields: spelledSo },
  ),
)

router.post(
  '/AppManage/emptyTaskFeeUpload',
  mis(
    (call: Call<Visit>) => {
      reader(call, call.body.userNo)
      customerOf(call, call.body.clientId)
      const named = call.body.photoFile.split(',').filter(Boolean)
      const missing = named.find((name) => !idOf(call.world, name))
      if (missing) throw new Refusal(`图片 ${missing} 未上传`)
      visits(call.world).unshift(call.body)
    },
    {
      encoding: 'json',
      fields: { ...spelledSo, clientName: 'text', photoFile: 'text', remark: 'text?' },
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
export function bill(customer: Customer, usage: number): WaterFee {
  const thisFee = feeOf(customer, usage)
  const historyFee = String(customer.arrearsMoney)
  const owed = (Number(thisFee) + Number(historyFee)).toFixed(2)
  return { thisTo: usage, thisFee, historyFee, totalBalance: owed, totalAmount: owed }
}
