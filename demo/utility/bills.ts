/*
 * Works out a customer's bills from his record alone and stores nothing. It walks back from the
 * previous reading, taking off one month's usage at a time, so neighbouring bills join. Seeding
 * with the account number makes the random part repeat from call to call.
 */
import { monthsAgo } from './calendar'
import type { Customer } from './customerRecord'
import { usageOf } from './customers'
import { feeOf } from './fees'
import { randomFrom } from './random'

/** What a customer was billed for a month. Readings lead up to the previous one on his record. */
export interface Bill {
  monthsBack: number
  feeDate: string
  usage: number
  preTo: number
  thisTo: number
  money: string
  state: '欠费' | '不欠费' | '待缴费'
  paidOn: string
}

const MONTHS = 24

/** The newest first. What he owes is spread over his last bills. */
export function billsOf(customer: Customer): Bill[] {
  const random = randomFrom(Number(customer.clientId))
  const owes = Number(customer.arrearsNum)
  const debt = Math.round(Number(customer.arrearsMoney) * 100)
  const bills = customer.finished === 1 ? [billOfThisMonth(customer)] : []
  let reading = Number(customer.preTo)
  for (let monthsBack = 1; monthsBack <= MONTHS && customer.preCopyDate; monthsBack++) {
    const usual = monthsBack === 1 ? Number(customer.lastWaterNum) : Number(customer.avgwaterNum)
    // The previous reading may be worth fewer than 24 usual months; the minimum then bills 0
    // rather than letting the meter go below zero.
    const usage = Math.min(reading, Math.round(usual * (0.9 + random() * 0.2)))
    const open = monthsBack <= owes
    // Counted in cents; the newest bill takes the remainder. 100.01 over three bills gives 33.35,
    // 33.33 and 33.33. Without arrears this divides by zero, but then no bill is open and the
    // share goes unused.
    const share = Math.floor(debt / owes) + (monthsBack === 1 ? debt % owes : 0)
    bills.push({
      monthsBack,
      feeDate: monthsAgo(monthsBack, 18),
      usage,
      preTo: reading - usage,
      thisTo: reading,
      money: open ? (share / 100).toFixed(2) : feeOf(customer, usage),
      state: open ? '欠费' : '不欠费',
      paidOn: open ? '' : monthsAgo(monthsBack, 27),
    })
    reading -= usage
  }
  return bills
}

function billOfThisMonth(customer: Customer): Bill {
  const usage = usageOf(customer, Number(customer.thisTO))
  return {
    monthsBack: 0,
    feeDate: monthsAgo(0, new Date().getDate()),
    usage,
    preTo: Number(customer.preTo),
    thisTo: Number(customer.thisTO),
    money: feeOf(customer, usage),
    state: '待缴费',
    paidOn: '',
  }
}
