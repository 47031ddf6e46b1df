const MOST = 10

/** Customers in a question or message, which must stay short enough to be read: 张三、李四，另有5户 */
export function tenAtMost(customers: readonly string[]): string {
  const more = customers.length - MOST
  return customers.slice(0, MOST).join('、') + (more > 0 ? `，另有${more}户` : '')
}
