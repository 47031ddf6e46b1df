import { getDelayedlist } from '@/api/specialApplications'
import { text } from '@/common/stored'
import { Refused } from '@/http/failure'
import { lastWords } from '@/http/lastWords'

/** What was decided about an application: "1" grants it, "0" doesn't. */
interface Decided {
  delayedid: string
  state: string
  verifyinfo: string
}

const results: Record<string, string> = { '1': '同意', '0': '不同意' }

async function isThere({ delayedid, state }: Decided): Promise<boolean> {
  const decided = await getDelayedlist('2', { page: 1, pagenum: 200 })
  return decided.some(
    (each) => text(each.延时编号) === delayedid && text(each.审批结果) === results[state],
  )
}

/**
 * Sends a decision and gives what the user hears: `done`, or the engine's own words. The engine refuses a second one, also if it has the first from a try
 * whose answer was lost: its list tells whether they decide the same, but not in which words.
 */
export async function decideOnce<D extends Decided>(
  send: (decision: D) => Promise<{ msg?: string }>,
  decision: D,
  done?: string,
): Promise<string> {
  const words = lastWords(`application ${decision.delayedid}`, decision.verifyinfo)
  try {
    const { msg } = await words.send(() => send(decision))
    words.forget()
    return done ?? text(msg)
  } catch (error) {
    if (!(error instanceof Refused) || !(await isThere(decision).catch(() => false))) throw error
    words.forget()
    return words.areThere ? '提交成功' : '该申请已审批，您填写的审批内容可能未被接收'
  }
}
