/*
 * Makes sample work orders and keeps count of the meters they need. Needs are the shared state:
 * counting out a meter raises a number inside an order's need, and the sums read it from there.
 * Sums are worked out anew on each call, so they follow what has left.
 */
import type { Meter, NeededKind, OrderCounts, WorkOrder } from '../../src/api/warehouse'
import { nameOf } from './lists'
import { monthsAgo } from '../utility/calendar'

/** What a work order needs of one kind of meter. */
interface Need {
  meterType: string
  caliber: string
  /**
   * Upper bound of outboundNum: countOut passes over a need that has reached it.
   */
  meterTotalNum: number
  outboundNum: number
}

/** Orders with the same binding number are worked on together. */
export interface Order extends WorkOrder {
  needs: Need[]
}

const need = (meterType: string, caliber: string, meterTotalNum: number): Need => ({
  meterType,
  caliber,
  meterTotalNum,
  outboundNum: 0,
})

/**
 * Eight names parted by spaces; the modulo 8 in makeOrders relies on that number.
 */
const places =
  '河东新村二期 青石巷旧改 学府路宿舍 粮站弄沿街 园区北路厂房 老街五十号 水厂家属院 河东路商铺'

export function makeOrders(): Order[] {
  // All but place and needs follows from the index. Index 0 is GD2026601 and index 1 GD2026602,
  // and both get KB-61, as two neighbours share a binding number.
  const order = (index: number, objectName: string, needs: Need[]): Order => ({
    workflowId: `GD2026${String(601 + index)}`,
    workflowName: index % 3 ? '新装水表' : '批量换表',
    objectName,
    bindingNum: `KB-${String(61 + Math.floor(index / 2))}`,
    createdDate: monthsAgo(0, 1 + (index % 25)),
    needs,
  })
  const first = [
    order(0, '河东新村一期', [need('1', '15', 3), need('2', '20', 1)]),
    order(1, '河东新村泵房', [need('2', '20', 2)]),
    order(2, '学府路食堂', [need('3', '50', 1)]),
  ]
  // Starts at index 3, after the three fixed orders, so ids stay unique. Quantities run from 2 to
  // 6.
  const others = Array.from({ length: 20 }, (_, index) =>
    order(3 + index, places.split(' ')[index % 8], [need('1', '15', 2 + (index % 5))]),
  )
  return [...first, ...others]
}

/** How many meters of each kind the orders need, how many have left, how many still wait. */
export function countsOf(orders: Order[]): OrderCounts {
  const kinds = new Map<string, Need>()
  for (const { meterType, caliber, meterTotalNum, outboundNum } of orders.flatMap(
    ({ needs }) => needs,
  )) {
    // Starts from a fresh need with zeros. Adding to an order's own need instead would change the
    // order with each count.
    const kind = kinds.get(`${meterType}-${caliber}`) ?? need(meterType, caliber, 0)
    kind.meterTotalNum += meterTotalNum
    kind.outboundNum += outboundNum
    kinds.set(`${meterType}-${caliber}`, kind)
  }
  // The caliber code is left out of the row and only its name goes in; the type keeps both.
  const rows = [...kinds.values()].map(({ caliber, ...kind }): NeededKind => ({
    ...kind,
    meterTypeText: nameOf('meterTypeConvert', kind.meterType),
    caliberText: nameOf('meterCaliberConvert', caliber),
    waitOutboundNum: kind.meterTotalNum - kind.outboundNum,
  }))
  const total = (of: 'meterTotalNum' | 'outboundNum' | 'waitOutboundNum') =>
    rows.reduce((sum, row) => sum + row[of], 0)
  return {
    meterTotalNum: total('meterTotalNum'),
    outboundNum: total('outboundNum'),
    waitOutboundNum: total('waitOutboundNum'),
    tbWorkflowMeterInfoDTOS: rows,
  }
}

/** A meter left for one of these orders. */
export function countOut(orders: Order[], { meterType, caliber }: Meter): void {
  // Filling goes in the order of the list: the first need of this type and caliber with room takes
  // the meter. If none has room, nothing is counted. flatMap passes on the same need objects, so
  // the increment reaches the order itself.
  const waiting = orders
    .flatMap(({ needs }) => needs)
    .find(
      (each) =>
        each.meterType === meterType &&
        each.caliber === caliber &&
        each.outboundNum < each.meterTotalNum,
    )
  if (waiting) waiting.outboundNum++
}
