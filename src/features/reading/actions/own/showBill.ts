import { getAccount } from '@/api/customers'
import { getFeeBills } from '@/api/fees'
import { fen, inYuan } from '@/common/money'
import { complain } from '@/common/problemText'
import { text } from '@/common/stored'
import { showTimeYMD } from '@/common/util'
import { Refused } from '@/http/failure'
import { isOk } from '@/http/mis'
import { alert, withLoading } from '@/platform/dialogs'
import type { TaskRow } from '../../row'

/** What is left to pay when the account has been used up, in whole fen. */
function payable(balance: unknown, arrears: unknown): string {
  const open = fen(arrears) - fen(balance)
  return open > 0 ? inYuan(open) : '0'
}

async function bill({ clientId }: TaskRow): Promise<string | undefined> {
  const today = showTimeYMD()
  const bills = await getFeeBills(clientId, `${today.slice(0, 6)}01`, today)
  if (!isOk(bills)) throw new Refused({ data: bills })
  const account = await getAccount(clientId)
  const [customer] = (isOk(account) && account.data) || []
  if (!customer) return undefined
  const [fee = {}] = bills.data ?? []
  const lines = [
    ['户号', fee.clientId],
    ['户名', fee.clientName],
    ['费用日期', fee.feeDate],
    ['费用类型', '水费'],
    ['实用水量', fee.netReceiptsWater],
    ['本期水费金额', fee.money],
    ['帐户余额', customer.balance],
    ['应缴金额', payable(customer.balance, customer.arrearsMoney)],
  ]
  return lines.map(([label, value]) => `${label}：${text(value)}`).join('\n')
}

/** Shows the customer's bill of this month, and what he has to pay. The next meter is typed while it loads. */
export async function showBill(row: TaskRow): Promise<void> {
  try {
    const content = await withLoading('费用加载中。。。', () => bill(row), { aside: true })
    if (content) await alert({ title: '费用信息', content })
  } catch (error) {
    complain(error)
  }
}
