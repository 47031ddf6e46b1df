import { atMost } from '@/common/atMost'
import { Problem } from '@/common/problemText'
import { text } from '@/common/stored'
import { ask, code, type Action, type Check, type Form, type Option } from '@/engines/forms'
import { demandSender, sender } from '@/engines/outbox'
import { Refused } from '@/http/failure'
import { prompt } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { lastStep } from '../decisions/deal'
import { flowOf, isDone } from '../decisions/standing'
import { workflowEdition } from '../edition'
import { isToClaim } from '../lists/toDoBills'
import { decisionOn, sendNow, sendsDecision, sentWords } from './sendNow'
import { leaveBill } from './leave'
import { columnValues, type OpenBill } from './openBill'
import { peopleNamed, nextPeople } from './people'
import { takeBack } from './takeBack'
import { isOnlyShown, openToDo } from './toDo'

/** What the user enters beside a bill to decide about it. */
export interface DecisionAnswers {
  people: Option[]
  remark: string
}

type Decide = (bill: OpenBill) => Action<DecisionAnswers>

const PATIENCE = 10_000

const decided = (
  bill: OpenBill,
  given: Omit<Parameters<typeof decisionOn>[1], 'bustype'>,
  columns = columnValues(bill.step.data),
) => {
  const { bustype, stepname } = bill.step
  return sendNow(decisionOn(bill, { bustype, ...given }, columns), stepname)
}

const agree: Decide = (bill) => ({
  text: '同意',
  before: [ask('确定同意？')],
  run: () => sentWords(decided(bill, { dealresult: '1', dealremark: '同意' }), '同意!'),
  ...sendsDecision,
})

/** Somebody has claimed it since the list came, or he himself on another phone: a second time would pass over its work. */
async function wasClaimed(bill: OpenBill): Promise<boolean> {
  if (isToClaim(text(bill.step.stepname))) return false
  // The list may call the step otherwise than the bill itself does.
  const flow = await atMost(PATIENCE, flowOf(bill)).catch(console.debug)
  const last = flow?.findLast(({ stepname }) => isToClaim(text(stepname)))
  return !!last && isDone(last)
}

/** Takes a bill that several people may claim. If somebody else was quicker, the user hears so. */
const claim: Decide = (bill) => ({
  ...agree(bill),
  text: '领取',
  before: [ask('确定领取？')],
  async run() {
    const maker = sender()
    if (await wasClaimed(bill)) throw new Problem('该任务已被领取')
    demandSender(maker)
    try {
      return await agree(bill).run({ people: [], remark: '' })
    } catch (error) {
      throw error instanceof Refused ? new Problem('该任务已被领取') : error
    }
  },
})

const disagree: Decide = (bill) => ({
  text: '不同意',
  before: [ask('确定不同意？')],
  run: () => sentWords(decided(bill, { dealresult: '0', dealremark: '不同意' }), '不同意!'),
  ...sendsDecision,
})

const somebody: Check<DecisionAnswers> = { at: 'people', text: '请选择分派人员' }

const assign: Decide = (bill) => ({
  text: '分派',
  before: [somebody, ask('是否分派')],
  run: ({ people }) =>
    sentWords(
      decided(bill, { dealresult: '8', dealremark: '分派', dealuser: code(people) }),
      '已分派!',
    ),
  ...sendsDecision,
})

const handleIn =
  (page: string): Decide =>
  (bill) => ({
    text: '处理',
    async run() {
      // The form opens without them, too: nobody can be chosen there then.
      if (workflowEdition.asksForNext) await atMost(PATIENCE, nextPeople(bill)).catch(console.debug)
      return ''
    },
    sendsNothing: true,
    after() {
      const { billno, processid, query, step } = bill
      const { workno, showd, flowcode } = query
      const { bustype, stepname } = step
      const key = { billno, processid, workno, bustype, showd, flowcode }
      return navigation.open(page, { ...key, stepname })
    },
  })

const sendBack: Decide = (bill) => ({
  text: '退回',
  before: [
    async (answers) => {
      const { remark: value } = answers
      const remark = await prompt({ title: '是否退回上个节点', value, placeholder: '备注' })
      answers.remark = remark ?? value
      return remark !== undefined
    },
  ],
  run: ({ remark }) =>
    sentWords(decided(bill, { dealresult: '2', dealremark: `退回${remark}` }), '已退回!'),
  ...sendsDecision,
})

const withdraw: Decide = ({ billno }) => ({
  text: '撤回',
  before: [
    ask('工单撤回后，确认后不可撤销，是否确认？', { title: '撤回', confirmText: '确认撤回' }),
  ],
  async run() {
    await takeBack(billno)
    return '已撤回'
  },
  after: leaveBill,
})

const reject: Decide = (bill) => ({
  text: '驳回',
  before: [ask('确认后不可撤销，是否确认？', { title: '驳回', confirmText: '确认驳回' })],
  run: () => sentWords(decided(bill, { dealresult: '2', dealremark: '退回' }, {}), '已退回!'),
  ...sendsDecision,
})

const APPROVAL = '12'
const DISPATCH = '3'
/** Whether the bill is at a step at which it is only given to somebody. */
export const isDispatch = ({ step }: OpenBill) => step.nodetype === DISPATCH
const mayDecide = ({ query }: OpenBill) => query.key === '1' && query.butShow === '1'

/** The engine tells by the default of a column whether a bill may go back. */
const isKeptHere = ({ step }: OpenBill) =>
  step.data.some(
    ({ columnname, defaultvalue }) =>
      columnname === '是否显示退回按钮' && text(defaultvalue) === '0',
  )

/** He has claimed it, though on a slow line his list may still show it as it was. */
const isClaimed = ({ billno, step }: OpenBill) =>
  isToClaim(lastStep(billno)) && !isToClaim(text(step.stepname))

const goToWork: Decide = (bill) => ({
  text: '去处理',
  run: async () => '',
  sendsNothing: true,
  after: () => openToDo(bill),
})

/** What the user may do with a bill, the main thing last. */
function actionsInApp(bill: OpenBill): Action<DecisionAnswers>[] {
  if (isOnlyShown(bill)) return [goToWork(bill)]
  if (!mayDecide(bill)) return []
  const { nodetype } = bill.step
  if (nodetype === APPROVAL) return [disagree(bill), agree(bill)]
  if (isDispatch(bill) && workflowEdition.assigns) return [sendBack(bill), assign(bill)]
  const claims = bill.query.taskCoupon === '3' && !isClaimed(bill)
  const main = claims ? claim : handleIn('/pages/data/dealForm')
  const returns = isDispatch(bill) || !isKeptHere(bill)
  return [...(returns ? [sendBack(bill)] : []), main(bill)]
}

/** The same where a bill returns to a step that `chooseStep` asks for. */
function actionsOnWeb(bill: OpenBill, chooseStep: () => void): Action<DecisionAnswers>[] {
  if (bill.query.butShow === '0') return [withdraw(bill)]
  if (!mayDecide(bill)) return []
  const { nodetype } = bill.step
  if (nodetype === APPROVAL) return [disagree(bill), agree(bill)]
  const back: Action<DecisionAnswers> = { text: '退回', run: async () => '', after: chooseStep }
  const main = isDispatch(bill) ? assign : handleIn('/pages/webfolder/dealFormH5')
  return [back, main(bill)]
}

/** The decisions, with a field for the people if one of them needs any. */
function withPeople(
  bill: OpenBill,
  actions: Action<DecisionAnswers>[],
  asksAtOnce = false,
): Form<DecisionAnswers> {
  let people: Promise<Option[]> | undefined
  const chosenFrom = async (typed: string) => {
    people ??= nextPeople(bill)
    people.catch(() => (people = undefined))
    return peopleNamed(await people, typed)
  }
  if (asksAtOnce) void chosenFrom('').catch(console.debug) // whoever chooses asks again
  const choosesPeople = actions.some(({ before }) => before?.includes(somebody))
  const field = {
    kind: 'choices',
    name: 'people',
    label: '分派给',
    searches: '请输入名字',
    options: (_: DecisionAnswers, typed: string) => chosenFrom(typed),
  } as const
  return {
    id: `decision ${bill.billno} ${bill.processid}`,
    values: { people: [], remark: '' },
    fields: choosesPeople ? [field] : [],
    actions,
  }
}

export const decisionsInApp = (bill: OpenBill) =>
  withPeople(bill, actionsInApp(bill), mayDecide(bill) && bill.query.showd === '1')
export const decisionsOnWeb = (chooseStep: () => void) => (bill: OpenBill) =>
  withPeople(bill, actionsOnWeb(bill, chooseStep))

/** For a bill that the user has handled already. */
export const decisionsWhenDone = (bill: OpenBill) =>
  withPeople(bill, { 0: [withdraw(bill)], 1: [reject(bill)] }[bill.query.butShow ?? ''] ?? [])
