import { dealBill, type BillKey, type Decision } from '@/api/bills'
import { Problem } from '@/common/problemText'
import { thisArea } from '@/config/thisArea'
import { leftBehind } from '@/engines/outbox'
import { storedText } from '@/platform/storage'
import { forgetBill } from '../offline/keptBill'
import { sendHouseholds } from '../offline/outboxes'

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
  decided: Decided,
  columns: Record<string, string> = {},
): Decision => ({
  userno: storedText('userno'),
  billno,
  processid,
  filename: '',
  columncode: '',
  dealuser: storedText('userno'),
  ltdno: storedText('ltdno'),
  dealtype: '1',
  ...decided,
  ...columns,
})

/** Sends a decision at once. What was built for the bill without a network has to be there before. */
export async function send(decision: Decision): Promise<void> {
  const { isShowAgency } = thisArea
  if (isShowAgency) {
    const sent = await sendHouseholds(decision.billno)
    if (sent.left.length) throw new Problem(`施工数据未上传：${leftBehind([sent])}`)
  }
  await dealBill(decision)
  // The engine has the decision, whatever becomes of this.
  if (isShowAgency) await forgetBill(decision.billno).catch(console.debug)
}
