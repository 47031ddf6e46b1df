import { Router } from 'express'
import { mis } from '../strict'
import { workflowDictionary } from './dictionary'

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
export interface Step {
  stepname: string
  nodetype: string
}

export interface Flow {
  formcode: string
  flowname: string
  ismeterreading: '0' | '1'
  stepname: Step[]
}

function steps(line: string): Step[] {
  return line.split(' ').map((step) => {
    const [stepname, nodetype] = step.split(':')
    return { stepname, nodetype }
  })
}

function flow(formcode: string, flowname: string, ismeterreading: '0' | '1', stepLine: string) {
  return { formcode, flowname, ismeterreading, stepname: steps(stepLine) }
}

export const flows: Flow[] = [
  flow('YHBX', '用户报修', '1', '受理:3 派工:3 维修:2 回访:1'),
  flow('HBSQ', '换表申请', '1', '申请:3 审核:1 换表:2 归档:1'),
  flow('SLTZ', '水量调整', '1', '申请:3 核实:2 审批:1'),
  flow('XZYH', '新装用户', '0', '受理:3 现场查勘:2 查勘设计:2 缴费:3 工程施工:2 工程验收:1 通水:2'),
  flow('GHYH', '过户', '0', '受理:3 任务领取:2 审核:1 办结:1'),
  flow('BTFY', '报停复用', '0', '受理:3 现场处理:2 办结:1'),
  flow('RXGD', '热线工单', '0', '受理:3 派单:3 接单:2 到场:2 处理:2 回访:1'),
  flow('FeePriceChange', '用水性质变更', '0', '申请:3 核实:2 审批:1'),
]

/** An installation has households. */
export const isInstallation = ({ formcode }: Flow) => formcode === 'XZYH'
