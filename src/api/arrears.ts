import { forEdition } from '@/config/forEdition'
import { identity, postMis } from '@/http/mis'
import type { StoredValue } from './StoredValue'

const { path } = forEdition(
  { path: 'fee/getReminderFeeData' },
  { drossard: { path: 'fee/getReminderFeeDataNew' } },
)

/** The customers in arrears whom the user is to visit, as the JSON text of a list. */
export function getReminderFeeData() {
  const { appId, userNo, ltdNo } = identity()
  return postMis<string>(path, { appId, userNo, ltdNo })
}

/** What a customer owes, and how he stands with his water. */
export interface ArrearsRow {
  clientId?: StoredValue
  clientName?: StoredValue
  address?: StoredValue
  linkPhone?: StoredValue
  money?: StoredValue
  balance?: StoredValue
  isstopwater?: StoredValue
  meteraddress?: StoredValue
  waterPriceForm?: StoredValue
  /** How long his water still stays off: "1时20分5秒". */
  djs?: StoredValue
}

interface ArrearsQuery {
  /** "0" who owes, "3" whose water is to run again. */
  feeStatus: string
  clientId?: string
  sheetNo?: string
  startDate?: string
  endDate?: string
}

export const getFeeListArray = ({
  feeStatus,
  clientId = '',
  sheetNo,
  startDate = '',
  endDate = '',
}: ArrearsQuery) => {
  const asked = { feeStatus, clientId, startDate, endDate, sheetNo }
  return postMis<ArrearsRow[] | ''>('copy/getFeeListArray', { ...identity(), ...asked })
}
