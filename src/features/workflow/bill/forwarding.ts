import {
  getNextAppuserByStepName,
  getProcessListByBillno,
  saveDealUser,
  type BillKey,
} from '@/api/bills'
import { code, type Check, type Field, type Form, type Option } from '@/engines/forms'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { workflowEdition } from '../edition'
import { followMoved } from '../offline/mirror'
import { decisionOn, sendNow } from './sendNow'
import { leaveForm } from './leave'
import { billKey } from './openBill'
import { asOption, peopleNamed } from './people'

export type ForwardQuery = Partial<Record<'billno' | 'processid' | 'flowcode' | 'stepname', string>>

interface Answers {
  /** On to another step, or to others at this one. */
  way: Option | undefined
  step: Option | undefined
  people: Option[]
}

const FORWARD: Option = { text: '转发', value: '3' }
const REASSIGN: Option = { text: '转派', value: '转派' }

const isReassigned = ({ way }: Answers) => way?.value === REASSIGN.value
const isForwarded = (answers: Answers) => !isReassigned(answers)
const needsStep: Check<Answers> = { at: 'step', text: '请选择转发节点!', when: isForwarded }
const needsPeople = (text: string, when?: Check<Answers>['when']): Check<Answers> => ({
  at: 'people',
  text,
  when,
})

/** Sends the decision. Without a signed-in user it goes out under the number that the engine has for that: 99999. */
async function handOn(
  bill: BillKey,
  from: string,
  decided: Parameters<typeof decisionOn>[1],
): Promise<string> {
  const decision = { ...decisionOn(bill, decided), userno: storedText('userno') || '99999' }
  return (await sendNow(decision, from)).earlier
}

function forwardForm(query: ForwardQuery, ways: Option[], after: () => unknown): Form<Answers> {
  const { flowcode = '', stepname = '' } = query
  const bill = billKey(query)

  const peopleField = (
    label: string,
    shown: (answers: Answers) => boolean,
    stepOf: (answers: Answers) => string,
  ): Field<Answers> => ({
    kind: 'choices',
    name: 'people',
    label,
    shown,
    searches: '请输入名字',
    lacks: (answers) => (stepOf(answers) ? undefined : '请选择转发节点！'),
    async options(answers, typed) {
      const at = { flowcode, stepname: stepOf(answers), stepid: bill.processid }
      return peopleNamed((await getNextAppuserByStepName(at)).map(asOption), typed)
    },
  })

  async function forward({ step, people }: Answers): Promise<string> {
    const to = { dealuser: code(people), stepname: code(step) }
    const decided = { dealresult: '3', dealremark: '转发', bustype: '1', ...to } as const
    return (await handOn(bill, stepname, decided)) || '转发成功!'
  }

  async function reassign({ people }: Answers): Promise<string> {
    await followMoved(bill.billno, saveDealUser(bill, flowcode, code(people)))
    return '转派成功!'
  }

  return {
    id: `forward ${bill.billno} ${bill.processid}`,
    values: { way: ways[0], step: undefined, people: [] },
    fields: [
      {
        kind: 'choice',
        name: 'way',
        label: '方式',
        shown: () => ways.length > 1,
        options: () => ways,
        changed: (answers) => (answers.people = []),
      },
      {
        kind: 'choice',
        name: 'step',
        label: '转发节点',
        shown: isForwarded,
        options: async () =>
          (await getProcessListByBillno(bill)).map((step) => ({
            text: step.stepname,
            value: step.stepname,
          })),
        // Others may take the bill there.
        changed: (answers) => (answers.people = []),
      },
      peopleField('转发人员', isForwarded, ({ step }) => code(step)),
      peopleField('转派人员', isReassigned, () => stepname),
    ],
    actions: [
      {
        text: '确定',
        before: [
          needsStep,
          needsPeople('请选择转发人员!', isForwarded),
          needsPeople('请选择转派人员!'),
        ],
        run: (answers) => (isForwarded(answers) ? forward(answers) : reassign(answers)),
        after,
      },
    ],
  }
}

/** The list begins afresh: the page below would still show the bill. */
export const forwardInApp = (query: ForwardQuery) =>
  forwardForm(query, [FORWARD], () => navigation.relaunch('/pages/data/datalist'))

export const forwardOnWeb = (query: ForwardQuery) =>
  forwardForm(query, workflowEdition.handlesWorkOrders ? [FORWARD] : [FORWARD, REASSIGN], () =>
    leaveForm(2),
  )

/** Gives a work order to one person. */
export function dispatchForm(query: ForwardQuery): Form<{ person: Option | undefined }> {
  const { flowcode = '', stepname = '' } = query
  const { billno, processid } = billKey(query)
  const at = { flowcode, stepname, stepid: processid, billno }
  return {
    id: `dispatch ${billno} ${processid}`,
    values: { person: undefined },
    fields: [
      {
        kind: 'choice',
        name: 'person',
        label: '派发人员',
        searches: '请输入名字',
        options: async (_, typed) =>
          peopleNamed((await getNextAppuserByStepName(at)).map(asOption), typed),
      },
    ],
    actions: [
      {
        text: '确定',
        before: [{ at: 'person', text: '请选择人员!' }],
        async run({ person }) {
          const to = { dealuser: code(person), stepname }
          const decided = { dealresult: '1', dealremark: '分派', bustype: '1', ...to } as const
          return (await handOn({ billno, processid }, stepname, decided)) || '分派成功!'
        },
        findsOut: true,
        after: () => leaveForm(2),
      },
    ],
  }
}
