/*
 * Keeps applications about bills and the decisions on them, in one list of the world that starts
 * with samples. apply puts a new application in front without a result, and decide gives it one,
 * once; whether a result is there is its whole state, which the list route and delayed filter by.
 * Approving an application of type 1 also changes the bill. delayed and delayOf let other modules
 * read the same list.
 */
import { Router } from 'express'
import type { DelayOfOrder, SpecialApplication } from '../../src/api/specialApplications'
import { pageOf } from '../business/identity'
import type { Fields } from '../fields'
import { mis, Refusal, Reply, type Call } from '../strict'
import type { World } from '../world'
import { bills, type Bill } from './allBills'
import { nameOf } from './people'

/** What was asked for about bills: delays, pauses, ends, resumptions and meters. */
const router = Router()
export default router

interface Application {
  id: string
  /**
   * The bill object itself, as the code below finds a bill's applications by identity and not by
   * number.
   */
  bill: Bill
  by: string
  at: string
  verifiertype: string
  oldtime: string
  newtime: string
  advantime: string
  applyinfo: string
  /** Once somebody has decided. */
  result?: string
}

/**
 * Gives a local date counted from now, so -1 is yesterday. The 'sv' locale writes the date first,
 * as in 2027-01-05, and its 10 characters are what slice keeps.
 */
const day = (days: number) =>
  new Date(Date.now() + days * 86_400_000).toLocaleString('sv').slice(0, 10)

const samples = [
  { formcode: 'XZYH', verifiertype: '1', applyinfo: '连日降雨，沟槽无法开挖' },
  { formcode: 'XZYH', verifiertype: '2', applyinfo: '用户装修，暂不具备进场条件' },
  { formcode: 'YHBX', verifiertype: '3', applyinfo: '用户已自行修复', result: '同意' },
  { formcode: 'RXGD', verifiertype: '1', applyinfo: '需协调交警占道' },
  { formcode: 'RXGD', verifiertype: '1', applyinfo: '配件次日到货', result: '同意' },
]

function sampleApplications(world: World): Application[] {
  const taken = new Set<Bill>()
  return samples.map(({ formcode, ...sample }, index) => {
    const ofFlow = bills(world).all.filter(({ flow }) => flow.formcode === formcode)
    // Takes the last bill of the flow that no earlier sample has, so the two RXGD samples get
    // different bills. The "!" holds only while there are at least two bills of XZYH, two of RXGD
    // and one of YHBX.
    const bill = ofFlow.findLast((one) => !taken.has(one))!
    taken.add(bill)
    const times = { at: `${day(-1)} 09:12`, oldtime: day(1), newtime: day(8), advantime: '' }
    return { id: `${7001 + index}`, bill, by: '1006', ...times, ...sample }
  })
}

/**
 * Callers rely on getting the same array each time, since apply adds to it and decide changes its
 * elements.
 */
const applications = (world: World) =>
  world.part('specialApplications', () => sampleApplications(world))

/** Bills whose delay is still to be decided, or was. */
export const delayed = (world: World, decided: boolean): Bill[] =>
  applications(world)
    .filter(({ result }) => Boolean(result) === decided)
    .map(({ bill }) => bill)

/**
 * Flattens an application and its bill into one row. 审批结果 reads 未审批 as long as there is no result.
 */
const rowOf = ({ id, bill, ...application }: Application): SpecialApplication => ({
  延时编号: id,
  单据编号: bill.billno,
  处理编号: bill.processid,
  工程编号: bill.workno,
  工程名称: bill.title,
  工程地址: String(bill.customer.address),
  申请人: nameOf(application.by),
  申请时间: application.at,
  计划完成时间: application.oldtime,
  原始完成时间: application.oldtime,
  申请完成时间: application.newtime,
  申请原因: application.applyinfo,
  审批结果: application.result ?? '未审批',
  业务类型: application.verifiertype,
})

/** What the list of work orders tells beside the order itself. */
export function delayOf(world: World, bill: Bill): DelayOfOrder {
  const found = applications(world).findLast((one) => one.bill === bill)
  if (!found) return {}
  const { id, verifiertype, advantime, newtime, applyinfo } = found
  return {
    延时编号: id,
    业务类型: verifiertype,
    申请原因: applyinfo,
    新到场时限: advantime,
    新完成时限: newtime,
  }
}

function apply({ world, body, user }: Call): void {
  const bill = bills(world).find(body)
  const { verifiertype, oldtime, newtime, advantime, applyinfo } = body
  // The route's field lets an empty verifiertype through, so it is refused here, with a message of
  // its own.
  if (!verifiertype) throw new Refusal('请选择业务类型')
  const all = applications(world)
  // A bill can have one open application at a time; those already decided do not stand in the way
  // of a new one.
  if (all.some((one) => one.bill === bill && !one.result))
    throw new Refusal('该单据已有待审批的申请')
  const times = { at: `${day(0)} 10:00`, oldtime, newtime, advantime }
  // The applicant is the signed-in user, not the userno or applyman of the packet.
  const application = { verifiertype, applyinfo, by: user.userno, ...times }
  // The number follows from the length before the insertion: after the five samples, 7001 to 7005,
  // comes 7006. Numbers stay unique because this list never shrinks.
  all.unshift({ id: `${7001 + all.length}`, bill, ...application })
}

function decide({ world, body }: Call): void {
  const application = applications(world).find(({ id }) => id === body.delayedid)
  if (!application) throw new Refusal(`申请 ${body.delayedid} 不存在`)
  // A result is final; a second decision could otherwise change the bill's limit again.
  if (application.result) throw new Refusal('该申请已审批')
  // Any state but '1' counts as a rejection.
  application.result = body.state === '1' ? '同意' : '不同意'
  // The limit becomes the newtime of the decision, which may differ from the one applied for.
  // Other types and rejections leave the bill alone.
  if (body.state === '1' && application.verifiertype === '1')
    application.bill.values.completelimit = body.newtime
}

/**
 * Gives work that returns nothing a reply with a message. A Refusal thrown by the work passes
 * through, so the message goes out only on success.
 */
const says = (work: (call: Call) => void, msg: string) => (call: Call) => {
  work(call)
  return new Reply({ success: true, msg })
}

const decision: Fields = {
  userno: 'filled',
  state: 'number',
  newtime: 'filled',
  delayedid: 'filled',
  billno: 'text',
  processid: 'text',
  verifyinfo: 'text',
}

router.post(
  '/saveDelayed',
  mis(says(apply, '申请已提交'), {
    encoding: 'json1',
    fields: {
      appId: 'uuid',
      ltdno: 'filled',
      userno: 'filled',
      oldtime: 'text',
      newtime: 'filled',
      oldadvantime: 'text?',
      advantime: 'text',
      billno: 'filled',
      processid: 'filled',
      applyinfo: 'text',
      verifiertype: 'text',
      applyman: 'filled',
    },
  }),
)
router.post(
  '/getDelayedlist',
  mis(
    ({ world, body }) => {
      const { verifierstatus: status, isSplitPage, page, pagenum } = body
      // An empty status lists everything, '2' the decided applications, and any other value those
      // still open.
      const found = applications(world)
        .filter(({ result }) => !status || Boolean(result) === (status === '2'))
        .map(rowOf)
      // Paged rows come wrapped in an object, unpaged ones as a bare array, since page and pagenum
      // may then be missing.
      return isSplitPage ? { rows: pageOf(found, page, pagenum) } : found
    },
    {
      encoding: 'form',
      fields: {
        billno: 'text?',
        processid: 'text?',
        userno: 'text?',
        ltdno: 'text',
        page: 'number?',
        pagenum: 'number?',
        isSplitPage: 'number?',
        verifierstatus: 'text',
        workno: 'text?',
      },
    },
  ),
)
// Both this route and dealDelayedData run decide; here it is passed without says, so it returns no
// message of its own.
router.post(
  '/updateDelayedById',
  mis(decide, { encoding: 'form', fields: { ...decision, ltdno: 'text', applyinfo: 'text' } }),
)
router.post(
  '/dealDelayedData',
  mis(says(decide, '审批完成'), {
    encoding: 'form',
    fields: { ...decision, verifiertype: 'text', advantime: 'text?' },
  }),
)
