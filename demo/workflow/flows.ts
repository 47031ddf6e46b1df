import { Router } from 'express'
import { mis } from '../strict'

/** The flows that a user may start, and the engine's dictionary. */
const router = Router()
export default router

router.post(
  '/getDataDictionary',
  mis(
    ({ body }) => {
      const wanted = body.key.split(',').filter(Boolean)
      return workflowDictionary.filter(({ pan }) => !wanted.length || wanted.includes(pan))
    },
    { encoding: 'form', fields: { key: 'text', ltdno: 'text' } },
  ),
)
const own = { encoding: 'form', fields: { userno: 'filled' } } as const
router.post(
  '/getFlowStepList',
  mis(() => flows, own),
)
router.post(
  '/getFlowcode',
  // The older form of the same list: the code stands at element 0.
  mis(() => flows.map((flow) => ({ 0: flow.formcode, ...flow })), own),
)

/** Kinds of steps: 1 is a check, 2 a piece of work, 3 an order. */
function steps(line: string) {
  return line.split(' ').map((step) => {
    const [stepname, nodetype] = step.split(':')
    return { stepname, nodetype }
  })
}

function flow(formcode: string, flowname: string, ismeterreading: '0' | '1', stepLine: string) {
  return { formcode, flowname, ismeterreading, stepname: steps(stepLine) }
}

const flows = [
  flow('YHBX', '用户报修', '1', '受理:3 派工:3 维修:2 回访:1'),
  flow('HBSQ', '换表申请', '1', '申请:3 审核:1 换表:2 归档:1'),
  flow('SLTZ', '水量调整', '1', '申请:3 核实:2 审批:1'),
  flow('XZYH', '新装用户', '0', '受理:3 勘察:2 设计:2 缴费:3 施工:2 验收:1 通水:2'),
  flow('GHYH', '过户', '0', '受理:3 审核:1 办结:1'),
  flow('BTFY', '报停复用', '0', '受理:3 现场处理:2 办结:1'),
]

const kinds: Record<string, string> = {
  billlevel: '0:急 1:高 2:中 3:低',
  billstatus: '1:待办 2:在办 3:办结 4:作废',
  handleresult: '1:同意 2:退回 3:转派',
  repairtype: '1:表前漏水 2:表后漏水 3:水表损坏 4:无水',
  paytype: '1:现金 2:转账 3:扫码',
  credtype: '1:身份证 2:营业执照 3:护照',
  verifiertype: '1:水量审核 2:照片审核 3:费用审核',
}

const workflowDictionary = Object.entries(kinds).flatMap(([pan, line]) =>
  line.split(' ').map((entry) => {
    const [pam, pav] = entry.split(':')
    return { pan, pam, pav }
  }),
)
