import type { BillStep } from '@/api/bills'
import { complain, problemText } from '@/common/problemText'
import { thisArea } from '@/config/thisArea'
import {
  billKey,
  columnValues,
  decisionOn,
  emptyBill,
  forgetBill,
  handedOver,
  isHandled,
  sendNow,
  type BillQuery,
} from '@/features/workflow'
import { Refused } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'

/**
 * Sends a bill on to its next step, and leads back to the to-do list. The step is noted when the page opens: in storage
 * that of another bill may take its place. `returned` settles once the user sees the page from which he sent it.
 */
export function toNextStep(query: BillQuery, returned: () => Promise<void>): () => Promise<void> {
  const step = handedOver('subDataList')
  return () => send(query, step, returned)
}

async function send(
  query: BillQuery,
  step: BillStep | undefined,
  returned: () => Promise<void>,
): Promise<void> {
  const bill = billKey(query)
  if (!step) throw emptyBill()
  const attachments = step.data.filter(
    ({ isrd, ishidden, columntype }) =>
      isrd === '0' && ishidden === '0' && ['file', 'photo'].includes(columntype),
  )
  const columncode = attachments.at(-1)?.columncode ?? ''
  const decision = decisionOn(
    bill,
    { dealresult: '1', dealremark: '同意', bustype: step.bustype },
    { columncode, columnname: columncode, fieldids: '', ...columnValues(step.data) },
  )
  try {
    const { earlier } = await sendNow(decision, step.stepname)
    if (earlier) toast(earlier)
  } catch (error) {
    // A colleague was quicker: nothing is left to do here.
    const isOver = error instanceof Refused && isHandled(problemText(error))
    if (!thisArea.isShowAgency || !isOver) throw error
    complain(error)
    await forgetBill(bill.billno)
  }
  await returned()
  await navigation.relaunch('/pages/data/datalist')
}
