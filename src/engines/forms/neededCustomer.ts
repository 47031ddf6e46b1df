import { getClientInfos, type ClientInfo } from '@/api/customers'
import { agreed } from '@/common/agreed'
import { Refused } from '@/http/failure'
import { accepted } from '@/http/mis'
import { prompt, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'

/**
 * The customer whom a page is about, as the server has him now. Opened without one, or with one that nobody knows,
 * the page asks for his account number; who gives none goes back. Rejects when the server doesn't answer: then nobody
 * knows whether there is such a customer.
 */
export async function neededCustomer(clientId = ''): Promise<ClientInfo | undefined> {
  const page = navigation.current()
  const known = clientId.trim()
  return (known && (await knownCustomer(known))) || byAccount(findCustomer, known, page)
}

async function knownCustomer(clientId: string): Promise<ClientInfo | undefined> {
  try {
    const { data } = await accepted(getClientInfos(clientId, { isSplit: 1 }))
    if (data?.[0]) return data[0]
    toast('没有找到该用户')
  } catch (error) {
    if (!(error instanceof Refused)) throw error
    toast(error.message)
  }
}

/** Asks for an account number until there's somebody under it, or the user has left the page. */
export async function byAccount<T>(
  find: (account: string) => Promise<T | undefined>,
  first = '',
  page = navigation.current(),
): Promise<T | undefined> {
  const isHere = () => navigation.current() === page
  let account = first
  while (isHere()) {
    const typed = await prompt({ title: '户号', value: account, placeholder: '请输入户号' })
    if (typed === undefined) {
      if (isHere()) await navigation.back()
      return undefined
    }
    account = typed.trim()
    const found = account ? await find(account) : undefined
    if (found) return found
  }
}

export async function findCustomer(clientId: string): Promise<ClientInfo | undefined> {
  const reply = await agreed(getClientInfos(clientId, { isSplit: 1 }), '查询中...')
  const customer = reply?.data?.[0]
  if (reply && !customer) toast('没有找到该用户')
  return customer
}
