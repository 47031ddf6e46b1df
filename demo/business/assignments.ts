import {
  rereadTaskColumns,
  reviewTaskColumns,
} from '../../src/common/sqllite_utils/schema/downloadColumns'
import { utility, type Customer } from '../utility'
import type { World } from '../world'

/** A reading that the office wants to see again: type 4 is a review, 5 is to be read anew. */
interface Assignment {
  /** The office has forgotten some: those are known by their customer. */
  extendId?: string
  taskType: 4 | 5
  customer: Customer
  done: boolean
}

type Row = Partial<
  Record<(typeof reviewTaskColumns | typeof rereadTaskColumns)[number], string | number | null>
>

/** Made from what the reader has read already, when he first asks. */
function assignmentsOf(world: World, copyUser: string): Assignment[] {
  return world.part(`assignments of ${copyUser}`, () =>
    utility(world)
      .customersOf(copyUser)
      .filter((customer) => customer.finished === 1)
      .slice(0, 18)
      .map((customer, index) => ({
        extendId: index % 12 < 10 ? String(70001 + index) : undefined,
        taskType: index < 12 ? 4 : 5,
        customer,
        done: false,
      })),
  )
}

export function assignedRows(world: World, copyUser: string, taskType: number) {
  const columns = taskType === 4 ? reviewTaskColumns : rereadTaskColumns
  return assignmentsOf(world, copyUser)
    .filter((one) => one.taskType === taskType && !one.done)
    .map(({ extendId, customer }) => {
      const task: Row = { thisTo: customer.thisTO, extendId, finished: 0, isupload: 0 }
      const row: Row = { ...customer, ...task }
      return Object.fromEntries(columns.map((column) => [column, row[column]]))
    })
}

export function assignment(
  world: World,
  copyUser: string,
  taskType: number,
  { extendId, clientId }: { extendId?: unknown; clientId?: unknown },
) {
  return assignmentsOf(world, copyUser).find(
    (one) =>
      one.taskType === taskType &&
      (extendId ? one.extendId === String(extendId) : one.customer.clientId === clientId),
  )
}

/** The reader hands a review back, so that it is no longer his. False when he has no such task. */
export function giveBack(world: World, copyUser: string, extendId: unknown): boolean {
  const given = assignment(world, copyUser, 4, { extendId })
  if (!given || given.done) return false
  given.done = true
  return true
}
