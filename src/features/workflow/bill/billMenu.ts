import { getBudgetFee } from '@/api/bills'
import { getUserWaterList } from '@/api/households'
import { complain } from '@/common/problemText'
import { text } from '@/common/stored'
import type { SideMenuEntry } from '@/components/SideMenu.vue'
import { thisArea } from '@/config/thisArea'
import { alert, chooseOne, withLoading } from '@/platform/dialogs'
import { navigation, type PageQuery } from '@/platform/navigation'
import { workflowEdition } from '../edition'
import { askEngine, hasHouseholds, hasUnsentHouseholds } from './construction'
import { captioned, type OpenBill } from './openBill'

export interface BillEntry extends SideMenuEntry {
  /** What the bill is there for: also the page's main key. */
  main?: boolean
}

const opens = (caption: string, page: string, query: PageQuery): BillEntry => ({
  text: caption,
  run: () => void navigation.open(`/pages/${page}`, query),
})

/** Entries that stand in the menu only if somebody knows of something behind them. */
export interface Lookup {
  /** What is looked for. */
  about: string
  find(): Promise<BillEntry[]>
  /** What most likely comes of it stands there from the start: no key may take the place of another under the finger. */
  probable?: BillEntry[]
  /** The phone knows, and what the user does on the pages that follow changes it. */
  changes?: true
}
export type BillMenu = (BillEntry | Lookup)[]

async function isInspected(bill: OpenBill, onWeb: boolean): Promise<boolean> {
  if (bill.step.stepname.includes('工程验收')) return true
  if (onWeb) return false
  const households = getUserWaterList(bill, bill.step.stepid)
  return askEngine(
    bill,
    households.then(({ length }) => length > 0),
  )
}

/**
 * The installation's lists: households to build, built, not sent yet and to be inspected. On the web the third always
 * stands beside the first two.
 */
function householdEntries(bill: OpenBill, { onWeb = false } = {}): Lookup[] {
  const { billno, processid, query, step } = bill
  const key = { billno, processid, stepid: step.stepid }
  const project = { engName: query.workno ?? '', protype2: captioned(bill, '工程类型') }
  const page = 'data/dpackage/constructionList'
  const toBuild = { ...key, ...project, state: 1, ListType: 1, showd: query.showd }
  const built = { ...key, ...project, state: 2, ListType: 3, showd: 1 }
  const unsent = opens('施工未上传列表', 'business/bnetcopy/construList', {
    ...key,
    ...project,
    ListType: 4,
    showd: 1,
  })
  const besideBuilt = onWeb && workflowEdition.listsUnsent ? [unsent] : []
  const where = async (answer: Promise<boolean>, ...entries: BillEntry[]) =>
    (await answer) ? entries : []
  const construction = [
    { ...opens('施工列表', page, toBuild), main: true },
    opens('施工完成列表', page, built),
    ...besideBuilt,
  ]
  return [
    {
      about: '施工列表',
      find: () => where(hasHouseholds(bill), ...construction),
      probable: step.stepname.includes('工程施工') ? construction : [],
    },
    ...(onWeb
      ? []
      : [
          {
            about: '施工未上传列表',
            find: () => where(hasUnsentHouseholds(bill), unsent),
            changes: true as const,
          },
        ]),
    {
      about: '验表列表',
      find: () =>
        where(isInspected(bill, onWeb), opens('验表列表', page, { ...key, state: 1, ListType: 2 })),
    },
  ]
}

const budget = (bill: OpenBill): SideMenuEntry => ({
  text: '工程预算',
  run: () =>
    void withLoading('loading...', () => getBudgetFee(bill)).then(
      (fee) => alert({ title: text(fee), content: '工程预算' }),
      (error: unknown) => complain(error),
    ),
})

const forwarding = ({ billno, processid, query, step }: OpenBill): SideMenuEntry[] =>
  query.key === '1' && query.butShow === '1'
    ? [
        opens('单据转发', 'data/handOut', {
          billno,
          processid,
          flowcode: query.flowcode,
          stepname: step.stepname,
        }),
      ]
    : []

export function menuInApp(bill: OpenBill): BillMenu {
  const { billno, processid, query, step } = bill
  if (query.key !== '1') return []
  const application = { billno, processid, currentstep: step.stepname }
  return [
    ...(thisArea.speciallication
      ? [opens('特殊申请', 'data/dpackage/delayApply', application)]
      : []),
    ...(workflowEdition.hasBudget
      ? [budget(bill), opens('工程资料', 'data/projectbudget', { billNo: billno })]
      : []),
    ...forwarding(bill),
    ...householdEntries(bill),
  ]
}

export function menuOnWeb(bill: OpenBill): BillMenu {
  const { billno, processid, query } = bill
  if (query.butShow === '0') return []
  const project = {
    billno,
    engName: query.workno ?? '',
    hostusername: captioned(bill, '业主名称'),
    projectaddress: captioned(bill, '工程地址'),
  }
  const message = (caption: string, tempType: number) =>
    opens(caption, 'data/dpackage/shortMessageTemplate', { tempType, ...project })
  const messages = [
    message('短信接线模板', 1),
    message('短信进场模板', 2),
    message('短信完工模板', 3),
    opens('发送短信查询', 'data/dpackage/smsQuery', { billno, processid }),
  ]
  const chooseMessage = async () => {
    const chosen = await chooseOne(messages.map(({ text }) => text))
    if (chosen !== undefined) messages[chosen].run()
  }
  return [
    ...(workflowEdition.hasMessages
      ? [
          opens('申请延期', 'data/dpackage/delayApply', { billno, processid }),
          { text: '短信模板', run: () => void chooseMessage() },
        ]
      : []),
    ...forwarding(bill),
    ...householdEntries(bill, { onWeb: true }),
  ]
}

/** The process records, where the bill's own menu has the households to build. */
export function menuOfForm(bill: OpenBill): BillMenu {
  const { billno, processid, query, step } = bill
  const record = (caption: string, page: string) =>
    opens(caption, `data/dmeter/${page}`, { billno, processid, workno: query.workno ?? '' })
  const approval = record('批表信息', 'approval')
  const isSurvey = workflowEdition.approvesOnSite && step.stepname.includes('现场查勘')
  const records = [
    record('查勘信息', 'surveyInformation'),
    approval,
    record('验收信息', 'checkMsg'),
    record('施工信息', 'constructionMsg'),
    record('施工单位信息', 'construtionCompany'),
  ]
  const find = async () => ((await hasHouseholds(bill)) ? records : isSurvey ? [approval] : [])
  return [{ about: '工程信息', find }]
}
