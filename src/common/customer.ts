import { getClientInfos, type ClientInfo } from '@/api/customers'
import type { StoredValue } from '@/api/StoredValue'
import { prompt, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { agreed } from './agreed'

/** Who a customer is, as servers and tables call it. */
export interface CustomerName {
  clientId?: StoredValue
  clientName?: StoredValue
  address?: StoredValue
}

/**
 * The customer whom a page is about, as the server has him now. Opened without one, or with one that nobody knows,
 * the page asks for his account number; who gives none goes back.
 */
export const neededCustomer = (clientId = ''): Promise<ClientInfo | undefined> =>
  byAccount(findCustomer, clientId)

/** Asks for an account number until there's somebody under it. */
export async function byAccount<T>(
  find: (account: string) => Promise<T | undefined>,
  known = '',
): Promise<T | undefined> {
  let account = known.trim()
  for (;;) {
    const customer = account ? await find(account) : undefined
    if (customer) return customer
    const typed = await prompt({ title: '户号', value: account, placeholder: '请输入户号' })
    if (typed === undefined) {
      await navigation.back()
      return undefined
    }
    account = typed.trim()
  }
}

export async function findCustomer(clientId: string): Promise<ClientInfo | undefined> {
  const reply = await agreed(getClientInfos(clientId, { isSplit: 1 }), '查询中...')
  const customer = reply?.data?.[0]
  if (reply && !customer) toast('没有找到该用户')
  return customer
}
