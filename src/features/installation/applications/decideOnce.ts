import { getDelayedlist } from '@/api/specialApplications'
import { text } from '@/common/stored'
import { Refused } from '@/http/failure'

/** What was decided about an application: "1" grants it, "0" doesn't. */
interface Decided {
  delayedid: string
  state: string
}

const results: Record<string, string> = { '1': '同意', '0': '不同意' }

async function isThere({ delayedid, state }: Decided): Promise<boolean> {
  const decided = await getDelayedlist('2', { page: 1, pagenum: 200 })
  return decided.some(
    (each) => text(each.延时编号) === delayedid && text(each.审批结果) === results[state],
  )
}

/**
 * Sends a decision and gives what the user hears. The engine refuses a second one, also if it has the first from a try
 * whose answer was lost: its list tells whether they are the same.
 */
export async function decideOnce<D extends Decided>(
  send: (decision: D) => Promise<{ msg?: string }>,
  decision: D,
): Promise<string> {
  try {
    return text((await send(decision)).msg)
  } catch (error) {
    if (error instanceof Refused && (await isThere(decision).catch(() => false))) return '提交成功'
    throw error
  }
}
