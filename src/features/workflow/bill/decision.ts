import { dealBill, type BillKey, type Decision } from '@/api/bills'
import { storedText } from '@/platform/storage'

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

/** The one way in which a decision leaves the phone. */
export const send = (decision: Decision) => dealBill(decision)
