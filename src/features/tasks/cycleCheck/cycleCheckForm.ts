import type { CustomerName } from '@/common/customer'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { code, codes, optionOf, type Form, type Option } from '@/engines/forms'
import { confirm, toast } from '@/platform/dialogs'
import { sendCheck } from '../upload/sendChecks'
import { checkChoices, findCheck, saveCheck, type CycleCheck } from './cycleCheck'

type Choice = 'cliber' | 'factory' | 'meterType'
type Answers = Record<'meterNo' | 'thisTo' | 'remark', string> & Partial<Record<Choice, Option>>

/** What belongs to every check. Who can't tell, at a broken dial for example, may leave it out. */
const expected = {
  meterNo: '表身号',
  thisTo: '现地指针',
  cliber: '口径',
  factory: '水表厂家',
  meterType: '水表类型',
} as const

async function mayBeIncomplete(answers: Answers): Promise<boolean> {
  const members = Object.keys(expected) as (keyof typeof expected)[]
  const left = members.filter((member) => !code(answers[member]).trim())
  const names = left.map((member) => expected[member]).join('、')
  return !left.length || confirm({ title: '提示', content: `${names}未填写，是否提交？` })
}

/** The reader goes on meanwhile. What the server doesn't get now goes out with the readings. */
async function send({ copyId, clientId }: CycleCheck): Promise<void> {
  const { left, unanswered, message } = await sendCheck(copyId, clientId)
  if (left.length && !unanswered) toast(message)
}

/** The form of a periodic meter check; none when the phone has no task of this customer. */
export async function cycleCheckForm({
  clientId = '',
  copyId = '',
}): Promise<Form<Answers> | undefined> {
  const check = await findCheck(clientId, copyId)
  if (!check) return undefined
  const [customer] = await selectSql<CustomerName>(
    'select clientId, clientName, address from tb_task where clientId = ? limit 1',
    'smartphone',
    [clientId],
  )
  const { meterNo, thisTo, remark } = check
  const choices = checkChoices()
  const chosen = (name: Choice) => optionOf(check[name], choices[name])
  const pick = (name: Choice) => ({
    kind: 'choice' as const,
    name,
    label: `${expected[name]}：`,
    marked: true,
    options: () => choices[name],
  })
  return {
    id: `cycle check ${text(check.clientId)} ${text(check.copyId) || check.meterNo}`,
    customer,
    values: {
      meterNo,
      thisTo,
      remark,
      cliber: chosen('cliber'),
      factory: chosen('factory'),
      meterType: chosen('meterType'),
    },
    fields: [
      { kind: 'text', name: 'meterNo', label: '表身号：', marked: true, placeholder: '录入表身号' },
      {
        kind: 'number',
        name: 'thisTo',
        label: '现地指针：',
        marked: true,
        placeholder: '录入行至',
      },
      pick('cliber'),
      pick('factory'),
      pick('meterType'),
      { kind: 'longText', name: 'remark', label: '备注：', placeholder: '备注', maxLength: 200 },
    ],
    actions: [
      {
        text: '提交数据',
        before: [mayBeIncomplete],
        async run(answers) {
          await saveCheck({ ...check, ...codes(answers) })
          void send(check)
          return '保存成功'
        },
      },
    ],
  }
}
