import { dealBill, type BillKey, type Decision } from '@/api/bills'
import { Problem, problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { leftBehind } from '@/engines/outbox'
import { storedText } from '@/platform/storage'
import { handedOver } from '../handOver'
import { leaveLists } from '../lists/justDecided'
import { rightsAt } from '../lists/toDoBills'
import { moveOn } from '../offline/keptBill'
import { isHandled, isSaved, sendHouseholds, wasTaken } from '../offline/billOutboxes'
import { renewBill } from '../offline/mirror'

/** For a decision that no server has answered. */
export const NO_ANSWER = '网络错误，请检查网络后重试'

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

/** What is claimed or only saved waits for the same user still. */
const staysHere = (decision: Decision) =>
  isSaved(decision) || rightsAt(text(handedOver('subDataList')?.stepname)).taskCoupon === 3

/** Whoever gets the bill next finds its households built. */
export async function sendWhatWasBuilt(billno: string): Promise<void> {
  const sent = await sendHouseholds(billno)
  if (!sent.left.length) return
  throw new Problem(`施工数据未上传：${leftBehind([sent])}。请在“未上传”中修改或放弃`)
}

/** Whoever tries again after a silence hears nothing of it if the first try had arrived. */
async function deal(decision: Decision): Promise<void> {
  try {
    await dealBill(decision)
  } catch (error) {
    if (!isHandled(problemText(error))) throw error
    const stepname = text(handedOver('subDataList')?.stepname)
    const isTaken = await wasTaken(decision, stepname, false).catch(() => false)
    if (!isTaken) throw error
  }
}

/**
 * Sends a decision at once. What was built for the bill without a network has to be there before. True when the phone's
 * copy of the bill has followed.
 */
export async function sendNow(decision: Decision): Promise<boolean> {
  const { billno } = decision
  const { isShowAgency } = thisArea
  const stays = staysHere(decision)
  if (isShowAgency) await sendWhatWasBuilt(billno)
  try {
    await deal(decision)
  } catch (error) {
    // Somebody else was quicker: the phone's copy follows the engine.
    if (isShowAgency && isHandled(problemText(error))) void renewBill(billno).catch(console.debug)
    throw error
  }
  if (!stays) leaveLists(billno)
  if (!isShowAgency) return false
  try {
    await moveOn(billno, stays)
    return true
  } catch (error) {
    console.debug(error) // the engine has the decision all the same
    return false
  }
}

/** The words for a decision that was sent. */
export const sentWords = async (sending: Promise<boolean>, words: string): Promise<string> =>
  (await sending) ? `${words}\n更新本地数据成功` : words
