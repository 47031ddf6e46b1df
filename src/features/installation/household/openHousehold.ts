import type { BillKey } from '@/api/bills'
import type { HouseholdRecord } from '@/api/households'
import { NothingOpened } from '@/common/problemText'
import { text } from '@/common/stored'
import { billKey, handedOver, type BillQuery } from '@/features/workflow'

export interface OpenHousehold {
  household: HouseholdRecord
  bill: BillKey
}

/** A list leaves its bills there, too. */
const isHousehold = (record: HouseholdRecord) => '业主名称' in record || '户主名称' in record

/** The household that the list has handed over, if it belongs to the bill of the page. */
export function openHousehold(query: BillQuery): OpenHousehold {
  const bill = billKey(query)
  const household = (handedOver('billDate') ?? {}) as HouseholdRecord
  if (!isHousehold(household) || text(household.单据编号) !== bill.billno)
    throw new NothingOpened('请先从施工列表选择住户')
  return { household, bill }
}
