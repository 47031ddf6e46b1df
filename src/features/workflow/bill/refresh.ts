import { getTaskDetail } from '@/api/bills'
import { text } from '@/common/stored'
import { handedOver } from '../handOver'
import { rightsAt } from '../lists/toDoBills'
import { handOverRow } from '../offline/keptBill'
import { renewBill } from '../offline/mirror'
import { billKey, type BillQuery } from './openBill'

/**
 * Brings an open bill as the engine has it now, and gives what opens it then: nothing when it isn't the user's any
 * more. Rejects when nothing came, and the page goes on with what it has.
 */
export async function refreshed(query: BillQuery): Promise<BillQuery | undefined> {
  const key = billKey(query)
  if (query.showd === '1') {
    await getTaskDetail(key)
    return query
  }
  if (!(await renewBill(key.billno)) || !(await handOverRow(key.billno, null))) return
  const now = handedOver('billDateCopy')
  const rights = query.butShow ? rightsAt(text(now?.stepname)) : {}
  const seen = { processid: text(now?.processid), stepname: undefined }
  return { ...query, ...(rights as BillQuery), ...seen }
}
