import { code, type Action, type Form } from '@/engines/forms'
import type { SideMenuEntry } from '@/components/SideMenu.vue'
import { prompt } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import type { BillEntry } from '../bill/billMenu'
import { decisionOn, sendNow, sendsDecision, sentWords } from '../bill/sendNow'
import { isDispatch } from '../bill/buttons'
import { leaveForm } from '../bill/leave'
import { columnValues, type OpenBill } from '../bill/openBill'
import type { Answers } from '../billColumns'
import { workflowEdition } from '../edition'
import { billForm, ofOrders, onTheWeb } from './billForm'

const REASON = '.reason'

const sendBack = (bill: OpenBill): Action<Answers> => ({
  text: '退回',
  before: [
    async (answers) => {
      const title = '工单退回后，确认后不可撤销，是否确认？'
      const placeholder = '请输入原因（选填）'
      const reason = await prompt({ title, placeholder, confirmText: '确认退回' })
      answers[REASON] = reason
      return reason !== undefined
    },
  ],
  async run(answers) {
    const { bustype, data, stepname } = bill.step
    const decided = {
      dealresult: '2',
      dealremark: `退回${code(answers[REASON])}`,
      bustype,
    } as const
    const decision = decisionOn(bill, decided, columnValues(data))
    return sentWords(sendNow(decision, stepname), '已退回!')
  },
  ...sendsDecision,
  after: () => leaveForm(),
})

const handOver = ({ billno, processid, query, step }: OpenBill) => ({
  billno,
  processid,
  flowcode: query.flowcode,
  stepname: step.stepname,
})

const delay = (bill: OpenBill, page: string, also: object = {}): SideMenuEntry => ({
  text: '延期申请',
  run() {
    const { billno, processid, step } = bill
    void navigation.open(page, { billno, processid, currentstep: step.stepname, ...also })
  },
})

/** The kind of the list decides what happens to the bill, not its step's record. */
const asOpened = (bill: OpenBill): OpenBill => ({
  ...bill,
  step: { ...bill.step, bustype: bill.query.bustype || bill.step.bustype },
})

const usual = {
  form(opened: OpenBill): Form<Answers> {
    const bill = asOpened(opened)
    const form = billForm(bill, onTheWeb)
    return { ...form, actions: [{ ...sendBack(bill), rare: isDispatch(bill) }, ...form.actions] }
  },
  menu: (bill: OpenBill): BillEntry[] => [
    {
      text: '派发',
      main: isDispatch(bill),
      run: () => void navigation.open('/pages/webfolder/handOut', handOver(bill)),
    },
    delay(bill, '/pages/data/dpackage/delayApply'),
  ],
}

const dispatch = (bill: OpenBill): Action<Answers> => ({
  text: '派发',
  run: async () => '',
  after: () => navigation.open('/pages/webfolder/oqhandOut', handOver(bill)),
})

/** Only orders that wait for the user can be worked on. */
const isOwn = ({ query }: OpenBill) => query.statusName === 'dbwl'
const kindOf = ({ query }: OpenBill) => query.processType ?? ''

/** Work orders go from dispatch to acceptance, arrival and work. */
const ofWorkOrders: typeof usual = {
  form(opened) {
    const bill = asOpened(opened)
    const kind = kindOf(bill)
    const button = kind === '接单' ? '接单' : '提交'
    const form = billForm(bill, { ...ofOrders, button })
    const submits = ['接单', '到场', '处理'].includes(kind)
    if (!isOwn(bill)) return { ...form, fields: [], actions: [] }
    if (kind === '派单') return { ...form, actions: [sendBack(bill), dispatch(bill)] }
    return { ...form, actions: submits ? [sendBack(bill), ...form.actions] : [] }
  },
  menu(bill) {
    if (!isOwn(bill) || !['到场', '处理'].includes(kindOf(bill))) return []
    const limit = (code: string) =>
      columnValues(bill.step.data.filter(({ columncode }) => columncode === code))[code]
    const limits = { completelimit: limit('completelimit'), presentlimit: limit('presentlimit') }
    return [delay(bill, '/pages/webfolder/delayApply', limits)]
  },
}

/** How a bill is handled in the web edition. */
export const webForm = workflowEdition.handlesWorkOrders ? ofWorkOrders : usual
