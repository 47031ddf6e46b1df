import {
  dealDelayedData,
  updateDelayedById,
  type SpecialApplication,
} from '@/api/specialApplications'
import { NothingOpened } from '@/common/problemText'
import { text } from '@/common/stored'
import { ask, code, type Field, type Form, type Option } from '@/engines/forms'
import { handedOver } from '@/features/workflow'
import { kindCode } from './applicationKinds'
import { decideOnce } from './decideOnce'

interface Approval {
  state: Option
  verifyinfo: string
}

const granted = { text: '同意', value: '1' }
const state: Field<Approval> = {
  kind: 'choice',
  name: 'state',
  label: '审批结果',
  marked: true,
  options: () => [granted, { text: '不同意', value: '0' }],
  docked: true,
}

/** 同意 stands there at first. */
const asksByName = ({ state }: Approval) => ask(`确定${state.text}？`)()

const told = (lines: Record<string, unknown>): Field<Approval>[] =>
  Object.entries(lines).map(([label, value]) => ({ kind: 'line', label, text: () => text(value) }))

const keyOf = (application: SpecialApplication) => ({
  delayedid: text(application.延时编号),
  billno: text(application.单据编号),
  processid: text(application.处理编号),
  newtime: text(application.申请完成时间),
})

/** Decides about an application that the list has handed over, or shows what was decided. */
export function approval(): Form<Approval> {
  const application = handedOver('applyData') as SpecialApplication | undefined
  if (!application) throw new NothingOpened('请先从列表选择申请')
  const lines = {
    申请编号: application.延时编号,
    单据编号: application.单据编号,
    原始时间: application.原始完成时间,
    完成时限: application.申请完成时间,
    申请原因: application.申请原因,
  }
  const values = { state: granted, verifyinfo: '' }
  const result = text(application.审批结果)
  if (result !== '未审批')
    return { id: undefined, values, fields: told({ ...lines, 审批结果: result }), actions: [] }
  return {
    id: `approval ${text(application.延时编号)}`,
    values,
    fields: [
      ...told(lines),
      state,
      {
        kind: 'longText',
        name: 'verifyinfo',
        label: '审批内容',
        marked: true,
        placeholder: '请填写审批内容',
      },
    ],
    actions: [
      {
        text: '提交数据',
        before: [asksByName],
        async run({ state, verifyinfo }) {
          const applyinfo = text(application.申请原因)
          const decided = { state: code(state), applyinfo, verifyinfo }
          return decideOnce(updateDelayedById, { ...keyOf(application), ...decided }, '提交成功')
        },
      },
    ],
  }
}

/** The members of an application that the page of an approver names. */
export const namedMembers = [
  '工程编号',
  '工程名称',
  '工程地址',
  '申请人',
  '申请时间',
  '计划完成时间',
  '业务类型',
  '申请原因',
] as const

/** The same for one who decides for the whole company; the page's address has the application. */
export function companyApproval(application: SpecialApplication): Form<Approval> {
  if (!application.延时编号) throw new NothingOpened('请先从列表选择申请')
  return {
    id: `company approval ${application.延时编号}`,
    values: { state: granted, verifyinfo: '' },
    fields: [
      ...told(Object.fromEntries(namedMembers.map((member) => [member, application[member]]))),
      state,
      { kind: 'text', name: 'verifyinfo', label: '备注', placeholder: '请输入备注' },
    ],
    actions: [
      {
        text: '数据审批',
        before: [asksByName],
        async run({ state, verifyinfo }) {
          const verifiertype = kindCode(text(application.业务类型))
          const decided = { verifiertype, state: code(state), verifyinfo }
          return decideOnce(dealDelayedData, { ...keyOf(application), ...decided })
        },
      },
    ],
  }
}
