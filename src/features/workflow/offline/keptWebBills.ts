import type { BillRow } from '@/api/billLists'
import type { List } from '@/engines/lists'
import { listsAreNew } from '../decisions/justSent'
import { doneBills, openForm, TO_DO, webBills, webLines, type WebField } from '../lists/webBills'
import { listedBill } from './billRows'
import { openBills, type KeptRow } from './keptBills'
import { bringNew } from './mirror'

const isKept = (row: KeptRow | BillRow): row is KeptRow => 'billno' in row

/** The web edition's tabs where the phone keeps the bills to do. The engine is asked once for those that are new. */
export function keptWebBills(): List<KeptRow | BillRow, WebField> {
  let bills = openBills(webLines)
  let isAsked = false

  return {
    tabs: webBills.tabs,
    search: webBills.search,
    size: 20,
    async load({ tab, searched, page, size }) {
      if (!isAsked) void bringNew()
      isAsked = true
      if (tab !== TO_DO) return doneBills.load(searched)
      bills = openBills(webLines) // the address of the page may have named its user since
      const answer = await bills.load({ tab, searched, page, size })
      listsAreNew()
      return answer
    },
    async counts() {
      const [open = 0] = (await bills.counts?.([])) ?? []
      const done = await doneBills.load().catch(() => undefined)
      return done ? [open, done.rows.length] : [open]
    },
    isGone: (row) => isKept(row) && bills.isGone(row),
    card: (row) => (isKept(row) ? bills.card(row) : doneBills.card(row)),
    before: (row) => !isKept(row) || bills.before(row),
    opens(row) {
      if (!isKept(row)) return doneBills.opens(row)
      const { page, query } = openForm(listedBill(row))
      return { page, query: { ...query, showd: bills.lacks(row) ? 1 : 2 } }
    },
  }
}
