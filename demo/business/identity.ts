import { Refusal, type Call } from '../strict'
import type { Staff } from '../staff'
import { utility, type Customer } from '../utility'

/** What nearly every body begins with. */
export const identity = { appId: 'uuid', ltdNo: 'text', userNo: 'filled' } as const

/** The member of staff whom a body names; he must be the one who is signed in. */
export function reader({ world, user }: Call<unknown>, userNo: unknown): Staff {
  const named = world.staff.find((one) => one.userno === String(userNo))
  if (!named) throw new Refusal(`工号 ${userNo} 不存在`)
  if (user && user !== named) throw new Refusal('工号与登录用户不符')
  return named
}

export function customerOf({ world }: Call<unknown>, clientId: unknown): Customer {
  const customer = utility(world).customer(clientId)
  if (!customer) throw new Refusal(`户号 ${clientId} 不存在`)
  return customer
}

/** One page of a list, the first being page 1. */
export function pageOf<T>(rows: T[], page: unknown, size: unknown): T[] {
  const from = (Number(page) - 1) * Number(size)
  return rows.slice(from, from + Number(size))
}
