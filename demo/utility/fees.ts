import type { FeeParameter } from '../../src/api/fees'
import type { Customer } from './customerRecord'

const parts = ['基本水费', '污水处理费', '水费附加费', '二次加压费', '水资源费']

/** Yuan per cubic metre, in the order of `parts`; J1 to J3 are the tiers of a household. */
const prices: Record<string, number[]> = {
  C01: [1.92, 0.95, 0.08, 0, 0.2],
  C011: [2.12, 0.95, 0.08, 0, 0.2],
  C02: [2.9, 1.4, 0.1, 0, 0.2],
  O01: [14.7, 1.8, 0.1, 0, 0.2],
  J1: [1.92, 0.95, 0.08, 0, 0.2],
  J2: [2.88, 0.95, 0.08, 0, 0.2],
  J3: [5.76, 0.95, 0.08, 0, 0.2],
}

const composition = Object.entries(prices).flatMap(([pam, components]) =>
  components.map((price, index) => row('单价组成', pam, parts[index], price)),
)

/** All that the phone needs to estimate the fee of these customers. */
export function feeParameters(customers: Customer[]): FeeParameter[] {
  const own = customers.flatMap((customer) => {
    const id = String(customer.clientId)
    if (customer.sfhh === '1')
      return [row('子表信息', id, 'C01', 60), row('子表信息', id, 'C02', 40)]
    if (customer.sfjt !== 1) return []
    return [
      row('指标剩余量', id, 'J1', 18),
      row('指标剩余量', id, 'J2', 12),
      row('指标剩余量', id, 'J3', 9999),
    ]
  })
  return [...composition, ...own].map((entry, index) => ({ ...entry, rwid: String(index + 1) }))
}

function row(xm: string, pam: string, pav: string, pan: number): Omit<FeeParameter, 'rwid'> {
  return { xm, pam, pav, pan: String(pan) }
}

/** What the server bills for a usage, in yuan. */
export function feeOf(customer: Customer, usage: number): string {
  return (usage * Number(customer.waterPrice)).toFixed(2)
}
