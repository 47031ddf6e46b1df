import { ref, type Ref } from 'vue'
import { submit } from '@/api/billForms'
import type { BillKey, BillStep } from '@/api/bills'
import { atMost } from '@/common/atMost'
import { ask, code, pointHere, type Aid, type Form, type Option } from '@/engines/forms'
import { workflowPhotos, type Photo } from '@/engines/photos'
import { gcj02ToBd09 } from '@/platform/datum'
import { prompt } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { thisArea } from '@/config/thisArea'
import { unbuiltHouseholds } from '../bill/construction'
import { decisionOn, sendNow } from '../bill/sendNow'
import { leaveForm } from '../bill/leave'
import type { BillQuery } from '../bill/openBill'
import { handedPeople, peopleNamed } from '../bill/people'
import * as columns from '../billColumns'
import type { Answers, FormColumn } from '../billColumns'
import { workflowEdition } from '../edition'
import { keepAndSend, reachesNobody } from '../offline/keepAndSend'

// No column has such a code.
const REMARK = '.remark'
const PEOPLE = '.people'
const PHOTOS = '.photos'

/** What is filled in: a bill at its step, or one that doesn't exist yet. */
export interface ToFillIn extends BillKey {
  title: string
  owner?: string
  /** How its page was opened, for a bill that exists. */
  query?: Pick<BillQuery, 'showd'>
  /** What was entered before stands in the form again. */
  kept?: { answers: object }
  step: Pick<BillStep, 'stepname' | 'bustype'> & { data: readonly FormColumn[] }
}

/** How the forms differ that show the engine's columns. */
export interface BillFormManner {
  /** Which columns have a field. */
  fills(column: FormColumn): boolean
  /** Asked when all is filled in, with what the user had better know before, if there is anything. */
  asks(answers: Answers, warning: string): Promise<boolean>
  /** Gives other words than `sent` where the phone keeps the answers for now. */
  send(answers: Answers, bill: ToFillIn): Promise<string | void>
  sent: string
  after(): unknown
  /** Seconds until the engine may be asked again: its flow takes a while to move on. */
  rests?: number
  /** What stands before the seconds that are left, instead of the button's word behind them. */
  restsWith?: string
  /** The handler's own words stand below the columns. */
  remarks?: boolean
  /** Who takes the bill next is chosen there, too. */
  asksForNext?: boolean
  /** The bill doesn't exist yet. Pictures may be added to it though no column asks for any. */
  isNew?: boolean
  /** Brings the point for a column of coordinates. */
  place?: Aid
  button?: string
}

type Asks = BillFormManner['asks']

const lines = (...texts: string[]) => texts.filter(Boolean).join('\n')
const asking =
  (question: string, words?: Parameters<typeof ask>[1]): Asks =>
  (_, warning) =>
    ask(lines(question, warning), words)()

const isDesign = ({ step }: ToFillIn) => step.stepname.includes('查勘设计')

/** The answers by column, and under which of them the photos stand. */
function entered(answers: Answers, { step }: ToFillIn) {
  const filled = step.data.filter(({ columncode }) => columncode in answers)
  const photos = filled.filter(columns.isPhoto)
  return {
    values: Object.fromEntries(
      filled.map((column) => [column.columncode, columns.currentValue(column, answers)]),
    ),
    columnname: photos.at(-1)?.columncode ?? '',
    fieldids: [
      ...photos.map((column) => columns.currentValue(column, answers)),
      code(answers[PHOTOS]),
    ]
      .filter(Boolean)
      .join(),
  }
}

/** The decision to agree. Whatever holds a value has the last word; what was emptied goes out empty. */
export function agreement(
  answers: Answers,
  bill: ToFillIn,
  also: { bustype: string; dealuser: string },
) {
  const { values, columnname, fieldids } = entered(answers, bill)
  const held = bill.step.data.map((column) => [
    column.columncode,
    columns.currentValue(column, answers),
  ])
  const decision = decisionOn(bill, {
    dealresult: '1',
    dealremark: `同意,${code(answers[REMARK])}`,
    dealtype: isDesign(bill) ? '2' : '1',
    ...also,
  })
  return {
    ...values,
    ...decision,
    filename: undefined,
    columncode: columnname || '2',
    columnname,
    fieldids,
    ...Object.fromEntries(held.filter(([, value]) => value)),
  }
}

/** Where bills are handled without a network, a decision is safe on the phone before it goes out. */
async function decide(answers: Answers, bill: ToFillIn, also: Parameters<typeof agreement>[2]) {
  const decision = agreement(answers, bill, also)
  if (thisArea.isShowAgency) return keepAndSend(bill, decision, answers)
  return (await sendNow(decision, bill.step.stepname)).earlier
}

export const inApp: BillFormManner = {
  fills: columns.isEditable,
  asks: asking('是否提交发送到下一个节点！'),
  send: (answers, bill) => decide(answers, bill, { bustype: '1', dealuser: code(answers[PEOPLE]) }),
  sent: '提交成功',
  after: () => navigation.back(2),
  rests: 30,
  remarks: true,
  asksForNext: workflowEdition.asksForNext,
}

const confirmText = '确认提交'

/** The reason takes the place of a remark. */
const askReason: Asks = async (answers, warning) => {
  const title = lines('确认后不可撤销，是否确认', warning)
  const value = code(answers[REMARK])
  const reason = await prompt({ title, value, placeholder: '请输入原因（选填）', confirmText })
  answers[REMARK] = reason ?? value
  return reason !== undefined
}

export const onTheWeb: BillFormManner = {
  fills: columns.isEditable,
  asks: askReason,
  send: (answers, bill) =>
    decide(answers, bill, { bustype: bill.step.bustype, dealuser: storedText('userno') }),
  sent: '处理成功!',
  after: () => leaveForm(),
  rests: 15,
  restsWith: '正在提交。。。',
  place: pointHere(),
}

export const ofOrders: BillFormManner = {
  ...onTheWeb,
  asks: asking('确认后不可撤销，是否确认', { title: '提交', confirmText }),
  place: pointHere(gcj02ToBd09),
}

/** Begins a bill of a flow. */
export const newBill = (flowcode: string): BillFormManner => ({
  fills: columns.isShown,
  asks: ask(),
  async send(answers, bill) {
    const { values, columnname, fieldids } = entered(answers, bill)
    const userno = storedText('userno')
    const flow = { flowcode, appuserno: userno, bustype: '1', clientid: 'PC', key: 'PC' }
    const ltdno = storedText('ltdno')
    await submit({ ...values, userno, ...flow, ltdno, columnname, fieldids })
  },
  sent: '提交成功',
  after: () => navigation.back(2),
  isNew: true,
})

/** The seconds left, by user and bill: whoever opens another form of it meanwhile waits, too. */
const rests = new Map<string, Ref<number>>()

function restOf({ billno }: ToFillIn): Ref<number> {
  const key = `${storedText('userno')} ${billno}`
  const left = rests.get(key) ?? ref(0)
  rests.set(key, left)
  return left
}

function rest(left: Ref<number>, seconds: number): void {
  left.value = seconds
  const tick = setInterval(() => --left.value > 0 || clearInterval(tick), 1000)
}

const remark = {
  kind: 'longText' as const,
  name: REMARK,
  label: '备注：',
  opensCard: true,
  clean: (typed: string) => typed.replace(/[."'<>%;)(&+]/g, ''),
}

const pictures = {
  kind: 'photos' as const,
  name: PHOTOS,
  label: '图片',
  album: workflowPhotos(thisArea.URL_BASE),
  max: 9,
}

const next = {
  kind: 'choices' as const,
  name: PEOPLE,
  label: '处理人',
  searches: '请输入名字',
  options: (_: Answers, typed: string) => peopleNamed(handedPeople(), typed),
}

/** The answer has time while the form is filled in. If there is none by then, the user waits for so many ms more. */
const LAST_CHANCE = 1000

/** Tells the user how many households nobody has built: the bill may go on without them, but he should know. */
function warningAbout(bill: ToFillIn): () => Promise<string> {
  const unbuilt = unbuiltHouseholds(bill).catch(() => 0)
  return async () => {
    const count = await atMost(LAST_CHANCE, unbuilt)
    return count ? `还有${count}户未施工` : ''
  }
}

export function billForm(bill: ToFillIn, manner: BillFormManner): Form<Answers> {
  const filled = bill.step.data.filter(manner.fills)
  const { isNew } = manner
  const isKept = !!bill.query?.showd && bill.query.showd !== '1'
  const left = manner.rests ? restOf(bill) : ref(0)
  const warning = isNew || isDesign(bill) ? () => '' : warningAbout(bill)
  return {
    id: `bill ${bill.billno} ${bill.processid} ${bill.step.stepname}`,
    values: {
      ...Object.fromEntries(
        filled.map((column) => [column.columncode, columns.firstAnswer(column, { isKept, isNew })]),
      ),
      [REMARK]: '',
      [PEOPLE]: [] as Option[],
      [PHOTOS]: [] as Photo[],
      ...bill.kept?.answers,
    },
    fields: [
      ...filled.map((column) => columns.fieldOf(column, bill, manner.place)),
      ...(isNew && !filled.some(columns.isPhoto) ? [pictures] : []),
      ...(manner.remarks ? [remark] : []),
      ...(manner.asksForNext ? [next] : []),
    ],
    actions: [
      {
        get text() {
          const word = isDesign(bill) ? '保存' : (manner.button ?? '提交')
          if (left.value <= 0) return word
          return manner.restsWith ? `${manner.restsWith}${left.value}` : `${left.value} ${word}`
        },
        before: [
          () => left.value <= 0,
          ...filled.filter(({ isblank }) => isblank === '1').flatMap(columns.checksOf),
          isDesign(bill)
            ? ask('是否保存该单据数据')
            : async (answers) => manner.asks(answers, await warning()),
        ],
        async run(answers) {
          if (manner.rests && !reachesNobody()) rest(left, manner.rests)
          return (await manner.send(answers, bill)) || manner.sent
        },
        unanswered: '提交失败，请检查网络后重试',
        findsOut: !isNew,
        after: manner.after,
      },
    ],
  }
}
