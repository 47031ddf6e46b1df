import type { BillKey, Decision } from '@/api/bills'
import { Problem, problemText } from '@/common/problemText'
import { flag } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { leftBehind } from '@/engines/outbox'
import { RequestFailed } from '@/http/failure'
import { confirm } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { isStillWith } from '@/store/user'
import { deal } from '../decisions/deal'
import { takeOffLists } from '../decisions/justSent'
import { isHandled } from '../decisions/mayGoOut'
import { isToClaim } from '../lists/toDoBills'
import { moveOn, rowOf } from '../offline/keptBill'
import { isSaved, sendHouseholds } from '../offline/billOutboxes'
import { renewBill } from '../offline/mirror'

/** What all buttons have that send a decision by themselves. */
export const sendsDecision = { unanswered: '网络错误，请检查网络后重试', findsOut: true } as const

interface Decided {
  /** "0" refused, "1" agreed, "2" returned, "3" forwarded, "8" assigned. */
  dealresult: '0' | '1' | '2' | '3' | '8'
  dealremark: string
  bustype: string
  /** Who has the bill then; the user himself where nobody is chosen. */
  dealuser?: string
  /** The step at which it stands then. */
  stepname?: string
  dealtype?: '1' | '2'
}

/** A decision as the engine takes it. A column may take the place of any other member. */
export const decisionOn = (
  { billno, processid }: BillKey,
  { dealresult, dealremark, bustype, dealuser = storedText('userno'), ...also }: Decided,
  columns: Record<string, string> = {},
): Decision => ({
  userno: storedText('userno'),
  billno,
  processid,
  dealresult,
  dealremark,
  bustype,
  filename: '',
  columncode: '',
  dealuser,
  ltdno: storedText('ltdno'),
  dealtype: '1',
  ...also,
  ...columns,
})

/** Whether the bill still waits for the user after the decision: he has only claimed it, or saved what he entered. */
const staysHere = (decision: Decision, stepname: string) => isSaved(decision) || isToClaim(stepname)

/** Sends the households that were built for the bill: whoever gets it next needs them. */
async function sendWhatWasBuilt(billno: string): Promise<void> {
  const sent = await sendHouseholds(billno)
  if (!sent.left.length) return
  throw new Problem(`施工数据未上传：${leftBehind([sent])}。请在“未上传”中修改或放弃`)
}

const REPLACES = '您填写的处理尚未上传。继续后以本次操作为准，所填内容作废，是否继续？'

/** A form's decision that waits can't go out after this one: the bill's step is over then. */
async function askToReplaceForm(billno: string): Promise<void> {
  if (!flag((await rowOf(billno))?.finished)) return
  if (!(await confirm({ title: '提示', content: REPLACES }))) throw new Problem('未提交')
}

interface Outcome {
  /** The words for the user where an earlier decision of his counts. */
  earlier: string
  /** The phone's copy of the bill has followed. */
  followed: boolean
}

/**
 * Sends at once what was decided about a bill at a step. What was built for the bill without a network has to be there
 * before.
 */
export async function sendNow(decision: Decision, stepname: string): Promise<Outcome> {
  const { billno } = decision
  const { isShowAgency } = thisArea
  const stays = staysHere(decision, stepname)
  const maker = storedText('userno')
  if (isShowAgency) {
    await askToReplaceForm(billno)
    await sendWhatWasBuilt(billno)
  }
  const row = isShowAgency ? await rowOf(billno, maker) : undefined
  const beside = row && flag(row.finished) ? { rowid: row.rowid, name: row.title } : undefined
  // Nothing goes out in the name of who has signed in meanwhile.
  if (!isStillWith(maker)) throw new RequestFailed({ statusCode: 401 })
  let earlier: string
  try {
    earlier = await deal(decision, stepname, { isOnCopy: isShowAgency, beside })
  } catch (error) {
    // Somebody else was quicker: the phone's copy follows the engine.
    const follows = isShowAgency && isStillWith(maker) && isHandled(problemText(error))
    if (follows) void renewBill(billno).catch(console.debug)
    throw error
  }
  if (!stays) takeOffLists(billno)
  if (!isShowAgency || !isStillWith(maker)) return { earlier, followed: false }
  try {
    await moveOn(billno, stays, row?.stepname ?? stepname)
    return { earlier, followed: true }
  } catch (error) {
    console.debug(error) // the engine has the decision all the same
    return { earlier, followed: false }
  }
}

/** The words for a decision that was sent. */
export async function sentWords(sending: Promise<Outcome>, words: string): Promise<string> {
  const { earlier, followed } = await sending
  return earlier || (followed ? `${words}\n更新本地数据成功` : words)
}
