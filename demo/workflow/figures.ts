/*
 * Counts bills for charts and rankings. The figures are worked out at each request from
 * `bills(world)`, with `handledBy` for what is done and `waitingFor` for what is open; only the
 * earlier months are fixed numbers. '/getWorkFlowStatits' takes the user from the body through
 * `own`, while the routes built with `bare` use the signed-in user or cover all colleagues.
 */
import { Router } from 'express'
import type {
  FlowFigure,
  FlowFigures,
  FlowTotal,
  MonthFigure,
  Rank,
} from '../../src/api/workflowFigures'
import { mis, Reply, type Call } from '../strict'
import { flows } from './flows'
import { bills, stepOf, type Bill } from './allBills'
import { own } from './billLists'
import { nameOf, people } from './people'

/** How many bills there are: by flow, by month, by colleague. */
const router = Router()
export default router

/**
 * Flows are compared as objects, so a bill must hold the very object from `flows` and not a copy.
 * Flows without bills are left out, and totals are sent as text.
 */
const byFlow = (found: Bill[]) =>
  flows
    .map((flow) => ({ flowname: flow.flowname, total: found.filter((bill) => bill.flow === flow) }))
    .filter(({ total }) => total.length)
    .map(({ flowname, total }): FlowTotal => ({ flowname, total: String(total.length) }))

router.post(
  '/getWorkFlowStatits',
  mis(
    (call): FlowFigures => {
      const waiting = bills(call.world).waitingFor(own(call))
      return {
        incompButOverTimeRows: byFlow(waiting.filter(({ late }) => late)),
        compButNotOverTimeRows: byFlow(waiting.filter(({ late }) => !late)),
        completedRows: byFlow(bills(call.world).handledBy(own(call))),
      }
    },
    { encoding: 'form', fields: { userno: 'filled', ltdno: 'text' } },
  ),
)

/** These answer without an envelope, and to a request without a body. */
const bare = <Answer extends object>(of: (call: Call) => Answer) =>
  mis((call) => new Reply<Answer>(of(call)), { encoding: 'form', fields: {} })

/** What the months before this one brought. */
const before = [31, 42, 38, 55, 47]

router.post(
  '/billStatistics',
  bare(({ world, user }): FlowFigure[] => {
    // The fixed months add up to 213, so with 4 bills done the year shows 217. What is still open
    // counts as new this month along with what is done.
    const done = bills(world).handledBy(user.userno).length
    const open = bills(world).waitingFor(user.userno).length
    return [
      { name: '本年完成', count: before.reduce((sum, month) => sum + month, done) },
      { name: '本月完成', count: done },
      { name: '本月新增', count: open + done },
      { name: '全部未完成', count: open },
    ]
  }),
)
router.post(
  '/getCompletion',
  bare(({ world, user }): MonthFigure[] => {
    const counts = [...before, bills(world).handledBy(user.userno).length]
    // `Date` carries months below zero into the year before: in February the first of the six
    // falls on month -4, which is September. Months are written without a leading zero.
    const now = new Date()
    return counts.map((count, index) => {
      const month = new Date(now.getFullYear(), now.getMonth() - before.length + index)
      return { yearmonth: `${month.getFullYear()}-${month.getMonth() + 1}`, count }
    })
  }),
)
router.post(
  '/getCompletionRank',
  bare(({ world }): Rank => {
    // Highest count first. The sort is stable, so colleagues with equal counts keep their order in
    // `people`, and those with none are listed too.
    const rank = (countOf: (userno: string) => number) =>
      people
        .map(
          ({ 工号, 部门名称 }) =>
            [nameOf(工号), 部门名称, countOf(工号)] as [string, string, number],
        )
        .toSorted((one, other) => other[2] - one[2])
    // A bill with several handlers counts as open for each of them, and a finished one for nobody,
    // even if handlers are still noted on it.
    return {
      已完成: rank((userno) => bills(world).handledBy(userno).length),
      未完成: rank(
        (userno) =>
          bills(world).all.filter((bill) => stepOf(bill) && bill.handlers.includes(userno)).length,
      ),
    }
  }),
)
