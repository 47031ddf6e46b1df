/*
 * Routes around a single bill: its details and history, the steps and people it can go to, and the
 * decision that moves it. '/dealBill' is the centre. `dealBill` checks that the user holds the
 * bill, `fillIn` stores the columns of an approval, `outcome` works out the next place and
 * handlers, and `move` applies them. The bills belong to `bills(world)` and are changed in place,
 * so later requests see the result.
 */
import { Router } from 'express'
import type { BillStep, BudgetReply, Holder } from '../../src/api/bills'
import type { Fields } from '../fields'
import { mis, Refusal, Reply, type Call } from '../strict'
import { bills, detailOf, historyOf, stepOf, type Bill } from './allBills'
import { columnsOf } from './columns'
import { isInstallation } from './flows'
import { own } from './billLists'
import { nameOf, people } from './people'
import { atStep } from './members'

/** One bill: what it holds, who did what with it, and what the user decides. */
const router = Router()
export default router

/**
 * The index signature admits the columns of the step, whose codes differ from flow to flow.
 */
interface Decision {
  userno: string
  billno: string
  processid: string
  dealresult: string
  dealremark: string
  dealuser: string
  dealtype?: string
  stepname?: string
  fieldids?: string
  [column: string]: unknown
}

const decision: Fields = {
  userno: 'filled',
  billno: 'filled',
  processid: 'filled',
  dealresult: 'filled',
  dealremark: 'text',
  bustype: 'text',
  dealuser: 'text',
  ltdno: 'text',
  fieldids: 'text?',
  '*': 'any?',
}

/** Where a bill stands after a decision, and who has it then. */
function outcome(call: Call<Decision>, bill: Bill): Pick<Bill, 'place' | 'handlers'> {
  const { dealresult, stepname, dealuser } = call.body
  const { userno } = call.user
  const steps = bill.flow.stepname.map((step) => step.stepname)
  // -1 stands both for no step named and for a name the flow doesn't have. Going back tolerates
  // that, forwarding doesn't.
  const named = stepname ? steps.indexOf(stepname) : -1
  // Empty parts and the user himself are dropped: '1001,1004' sent by 1001 leaves only 1004.
  const chosen = dealuser.split(',').filter((one) => one && one !== userno)
  if (chosen.some((one) => !people.some(({ 工号 }) => 工号 === one)))
    throw new Refusal('处理人不存在')

  // Without chosen people, `handlerAt` names one for the step, so the handlers are not left empty.
  const at = (place: number, handlers: string[] = []) => ({
    place,
    handlers: handlers.length
      ? handlers
      : [bills(call.world).handlerAt(bill, steps[place], userno)],
  })
  // Going back uses the named step or else the one before: from place 3 to 2, while place 0 stays
  // at 0. Chosen people are not used here.
  if (dealresult === '0' || dealresult === '2')
    return at(Math.max(0, named >= 0 ? named : bill.place - 1))
  if (dealresult === '3') {
    if (named < 0) throw new Refusal('转发节点不存在')
    if (!chosen.length) throw new Refusal('请选择转发人员')
    return at(named, chosen)
  }
  // `dealBill` has already made sure that the bill has a step, hence the `!`. Whoever claims a
  // task keeps it for the next step, whatever `dealuser` says.
  const isClaim = stepOf(bill)!.stepname.includes('任务领取')
  return at(bill.place + 1, isClaim ? [userno] : chosen)
}

/** Keeps what the user has filled in, if all that the step needs is there. */
function fillIn({ world, body }: Call<Decision>, bill: Bill): void {
  // Splitting an empty text gives one empty id, which the check passes over, so a decision without
  // attachments goes through.
  const sent = String(body.fieldids ?? '').split(',')
  if (sent.some((id) => id && !bills(world).files.has(id))) throw new Refusal('附件不存在')
  const columns = columnsOf(bill.flow, stepOf(bill)!.stepname).filter(({ isrd }) => isrd === '0')
  // A required column is refused when it is sent empty. One that the body doesn't mention passes,
  // and the value stored earlier stays. Read-only columns were filtered out above.
  const missing = columns.find(
    ({ columncode, isblank }) => isblank === '1' && !body[columncode] && columncode in body,
  )
  if (missing) throw new Refusal(`${missing.columnname}未填写`)
  for (const { columncode } of columns)
    if (columncode in body) bill.values[columncode] = String(body[columncode])
}

function dealBill(call: Call<Decision>): void {
  const { world, body, user } = call
  const bill = bills(world).find(body)
  // Once a bill has moved on to others, a second decision by the same user ends here, as does one
  // on a finished bill.
  if (!stepOf(bill) || !bill.handlers.includes(user.userno)) throw new Refusal('该单据已被处理')
  // Only an approval stores columns. It comes before the early return below, so a design that is
  // merely saved keeps its values without moving the bill.
  if (body.dealresult === '1') fillIn(call, bill)
  // A design is saved until it is done.
  if (body.dealtype === '2') return
  const { dealremark, dealresult } = body
  bills(world).move(bill, user.userno, { ...outcome(call, bill), dealremark, dealresult })
}

const key = { ...atStep, ltdno: 'text' } as const
const form = (fields: Fields) => ({ encoding: 'form', fields }) as const
const found = (call: Call) => bills(call.world).find(call.body)
const steps = (names: string[]) =>
  names.map((stepname): Pick<BillStep, 'stepname'> => ({ stepname }))

router.post(
  '/getTaskDetail',
  mis((call) => [detailOf(found(call))], form(key)),
)
router.post(
  '/getDealProcessInfo',
  mis(
    (call) => new Reply({ success: 1, data: historyOf(found(call)) }),
    form({ billno: 'filled', billstatus: 'number?', ltdno: 'text?', processid: 'text?' }),
  ),
)
router.post(
  '/getNextAppuserByStepName',
  mis(() => people, {
    encoding: 'form',
    fields: {
      ltdno: 'text',
      flowcode: 'filled',
      stepname: 'filled',
      stepid: 'filled',
      billno: 'text?',
      userno: 'text?',
    },
  }),
)
router.post(
  '/getQueryDealUserList',
  mis(
    (call) => found(call).handlers.map((userno): Holder => ({ 姓名: nameOf(userno) })),
    form({ ...key, userno: 'filled', deptno: 'text?' }),
  ),
)
// Together with '/getProcessListByBillno' this splits the flow around the current step. For steps
// A, B, C, D at place 1, this route gives A and the other gives C and D.
router.post(
  '/getBackProcessStep',
  mis(
    (call) => {
      const bill = found(call)
      return steps(bill.flow.stepname.slice(0, bill.place).map(({ stepname }) => stepname))
    },
    form({ ...key, userno: 'filled' }),
  ),
)
router.post(
  '/getProcessListByBillno',
  mis((call) => {
    const bill = found(call)
    return steps(bill.flow.stepname.slice(bill.place + 1).map(({ stepname }) => stepname))
  }, form(key)),
)
router.post('/dealBill', mis<Decision>(dealBill, { encoding: 'json1', fields: decision }))
router.post(
  '/undoProcesses',
  mis(
    (call) => {
      bills(call.world).undo(found(call), own(call))
      return new Reply({ success: true, msg: '已撤回' })
    },
    form({ userno: 'filled', billno: 'filled' }),
  ),
)
router.post(
  '/saveDealUser',
  mis(
    ({ world, body }) => {
      // Looked up by `processid`, since the body carries no bill number. The list sent replaces
      // all present handlers and doesn't add to them.
      const bill = bills(world).all.find(({ processid }) => processid === body.processid)
      if (!bill) throw new Refusal('单据不存在')
      bill.handlers = body.usernos.split(',')
      return new Reply({ success: 'true', msg: '转派成功' })
    },
    {
      encoding: 'json1',
      fields: {
        usernos: 'filled',
        processid: 'filled',
        flowcode: 'filled',
        dealresult: 'filled',
      },
    },
  ),
)
router.post(
  '/getAPPForm',
  mis(
    ({ world, body }) => {
      const bill = bills(world).all.find(({ processid }) => processid === body.processid)
      // The form is offered only while an installation stands at the step 工程施工. An unknown
      // `processid` makes this undefined, which is answered as 'false' with an empty list, not as
      // a refusal.
      const builds = bill && isInstallation(bill.flow) && stepOf(bill)?.stepname === '工程施工'
      return new Reply({
        success: String(Boolean(builds)),
        data: builds ? [{ formid: '1' }] : [],
      })
    },
    form({ processid: 'filled', ltdno: 'text' }),
  ),
)
router.post(
  '/getBudgetFee',
  mis(
    (call) => {
      const bill = bills(call.world).find({ billno: call.body.billNo })
      if (!isInstallation(bill.flow)) throw new Refusal('该单据没有预算')
      // 1860 for each household, as text with two decimals: three households give '5580.00'.
      return new Reply<BudgetReply>({ success: true, fee: `${bill.households.length * 1860}.00` })
    },
    form({ billNo: 'filled' }),
  ),
)
