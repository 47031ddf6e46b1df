import { thisArea } from '@/config/thisArea'
import { navigation } from '@/platform/navigation'
import { handedOver, handOver } from '../handOver'
import { rightsAt, toDoBills } from '../lists/toDoBills'
import { handOverRow } from '../offline/keptBill'
import { keptOpening } from '../offline/keptBills'
import { renewBill } from '../offline/mirror'
import { listedRow, type OpenBill } from './openBill'

/** Whether the page only shows a bill that the user could decide about: then it leads him to where he can. */
export const isOnlyShown = ({ query, step }: OpenBill): boolean =>
  query.key === '1' && !query.butShow && rightsAt(step.stepname).butShow === 1

/** Hands over the phone's copy, if there is one. It may be of a step that the bill has left since. */
async function handOverCopy({ billno, step }: OpenBill): Promise<boolean> {
  if (!(await handOverRow(billno, null))) return false
  if (handedOver('billDateCopy')!.stepname === step.stepname) return true
  await renewBill(billno).catch(console.debug)
  return handOverRow(billno, null)
}

/** Opens such a bill as the list of to-dos would, in place of the page that shows it. */
export async function openToDo(bill: OpenBill): Promise<void> {
  const { billno, processid, query, step } = bill
  if (thisArea.isShowAgency && (await handOverCopy(bill))) {
    const { page, query } = keptOpening(handedOver('billDateCopy')!)
    return navigation.redirect(page, query)
  }
  const now = { 单据编号: billno, 处理编号: processid, 当前节点: step.stepname }
  const row = { 流程编码: query.flowcode, ...listedRow(bill), ...now }
  const opening = toDoBills.opens!(row, 0)!
  handOver(opening.hands!)
  return navigation.redirect(opening.page, opening.query)
}
