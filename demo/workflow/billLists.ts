/*
 * Serves lists and counts of bills. A route picks its bills from `bills(world)`, by the signed-in
 * user through `own`, by state through `states`, or simply all of them, and passes them to
 * `listed`, which turns them into rows, filters, pages and wraps them. The count routes skip
 * `listed` and take the length of the unfiltered selection. `own` is shared with the other route
 * modules.
 */
import { Router } from 'express'
import type { BillRows, BillTotal } from '../../src/api/billLists'
import { pageOf } from '../business/identity'
import type { Fields } from '../fields'
import { mis, Refusal, Reply, type Call } from '../strict'
import { bills, rowOf, stepOf, type Bill } from './allBills'
import { delayed, delayOf } from './specialApplications'
import { asker } from './members'

/** Bills in lists: those that wait for the user, those that he has handled, and all. */
const router = Router()
export default router

const part = { page: 'number', pagenum: 'number', issplitpage: 'filled' } as const
const filters: Fields = {
  hh: 'text?',
  bch: 'text?',
  bsh: 'text?',
  cardname: 'text?',
  address: 'text?',
  isbchorder: 'text?',
  bscode: 'text?',
  billstatus: 'text?',
  stepname: 'text?',
  isOverTime: 'text?',
  nodetype: 'text?',
  workno: 'text?',
  total: 'text?',
}
const form = (fields: Fields) => ({ encoding: 'form', fields }) as const

type Row = ReturnType<typeof rowOf>

/** By the name of the filter: how a row meets it. */
const meets: Record<string, (row: Row, wanted: string) => boolean> = {
  // Several flows may be asked for at once: 'XZYH,GHYH' keeps the rows of either. The other tests
  // look for a part of the text or for the exact value.
  flowcode: (row, wanted) => wanted.split(',').includes(row.流程编码),
  hh: (row, wanted) => String(row.户号).includes(wanted),
  cardno: (row, wanted) => String(row.户号).includes(wanted),
  cardname: (row, wanted) => String(row.主体名称).includes(wanted),
  address: (row, wanted) => String(row.地址).includes(wanted),
  workno: (row, wanted) => row.工作单号.includes(wanted),
  stepname: (row, wanted) => row.当前节点 === wanted,
  nodetype: (row, wanted) => row.节点类型 === wanted,
  isOverTime: (row, wanted) => row.是否超时 === wanted,
}

/** One page of the bills that pass the filters. Without any, `data` is an empty text. */
function listed(found: Bill[], { body }: Call, also = (_bill: Bill) => ({})): Reply<BillRows> {
  // A filter counts only if it has a test in `meets` and a value that isn't empty. A row must then
  // pass all of them.
  const wanted = Object.entries(meets).filter(([name]) => body[name])
  const rows = found
    .map((bill) => ({ ...rowOf(bill), ...also(bill) }))
    .filter((row) => wanted.every(([name, fits]) => fits(row, body[name])))
  // The page size arrives as `pagenum` or, on '/getBusMonitorBillist', also as `pageNum`.
  // `totalcount` below is taken from the rows before paging, so it covers all pages.
  const data = pageOf(rows, body.page, body.pagenum ?? body.pageNum)
  const msg = rows.length ? '操作成功' : '暂无单据信息'
  return new Reply<BillRows>({
    code: 200,
    msg,
    data: data.length ? data : '',
    totalcount: rows.length,
  })
}

/** The states of the hotline's orders. */
const states: Record<string, (call: Call) => Bill[]> = {
  // `stepOf` gives nothing for a bill that has no step left, which is how finished orders are told
  // from open ones. `acl` therefore holds both kinds and `rxybj` only the finished part of it.
  dbwl: (call) => orders(bills(call.world).waitingFor(own(call))),
  acl: (call) => orders(bills(call.world).handledBy(own(call))),
  rxybj: (call) => orders(bills(call.world).handledBy(own(call))).filter((one) => !stepOf(one)),
  ysywc: (call) => orders(bills(call.world).all).filter((one) => !stepOf(one)),
  yswwc: (call) => orders(bills(call.world).all).filter(stepOf),
  yqwsp: (call) => orders(delayed(call.world, false)),
  yqysp: (call) => orders(delayed(call.world, true)),
}
/**
 * Defined after `states`, which works because the functions there call it only when a request
 * comes.
 */
const orders = (found: Bill[]) => found.filter(({ flow }) => flow.formcode === 'RXGD')

/** The signed-in user, as the body names him. */
export function own({ body, user }: Call): string {
  // The number is compared as text, so 1001 and '1001' both match. A body that names 1004 while
  // 1001 is signed in is refused, and callers can use the result as the user's own number.
  if (String(body.userno) !== user.userno) throw new Refusal('工号与登录用户不符')
  return user.userno
}

router.post(
  '/getSelfUserTask',
  mis(
    (call) => listed(bills(call.world).waitingFor(own(call)), call),
    form({ ...asker, ...filters, ...part, flowcode: 'text' }),
  ),
)
// No filters apply here, so this can be higher than the `totalcount` of a filtered
// '/getSelfUserTask'.
router.post(
  '/getSelfUserTaskCount',
  mis(
    (call): BillTotal => ({ totalcount: bills(call.world).waitingFor(own(call)).length }),
    form({ userno: 'filled', ltdno: 'text?' }),
  ),
)
router.post(
  '/getBusFinishBillist',
  mis(
    (call) => listed(bills(call.world).handledBy(own(call)), call),
    form({ ...asker, ...filters, ...part }),
  ),
)
router.post(
  '/getBusMonitorBillist',
  mis(
    (call) => listed(bills(call.world).all, call),
    form({
      ...asker,
      ...filters,
      flowcode: 'text?',
      appID: 'uuid?',
      isSplit: 'text?',
      page: 'number',
      pagenum: 'number?',
      pageNum: 'number?',
      issplitpage: 'filled?',
      cardno: 'text?',
    }),
  ),
)
// The fields from `delayOf` are merged into each row before filtering and replace fields of the
// same name from `rowOf`.
router.post(
  '/getTaskInfoForOq',
  mis(
    (call) => listed(states[call.body.type](call), call, (bill) => delayOf(call.world, bill)),
    form({ ...asker, ...filters, ...part, type: 'filled' }),
  ),
)
// Runs each state's selection and keeps its length, so a state added to `states` is counted here
// without further change.
router.post(
  '/getTaskCountForOq',
  mis(
    (call) =>
      Object.fromEntries(Object.entries(states).map(([code, of]) => [code, of(call).length])),
    form({ userno: 'filled' }),
  ),
)
