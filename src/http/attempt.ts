import { networkType } from '@/platform/network'
import { Refused, RequestFailed } from './failure'

/**
 * What became of a request that failed.
 * - `refused`: the server looked into it and said no.
 * - `turned away`: nobody looked into it, for want of a login. `too large`: neither, for its size.
 * - `stumbled`: the server fell over it, perhaps after its work was done.
 * - `swallowed`: a gateway lost the server, perhaps after that.
 * - `lost`: the line broke or the time ran out.
 */
export type Fate = 'refused' | 'turned away' | 'too large' | 'stumbled' | 'swallowed' | 'lost'

export function fateOf(error: unknown): Fate {
  if (error instanceof Refused) return 'refused'
  if (!(error instanceof RequestFailed)) return 'lost'
  const { statusCode, errMsg, data } = error.reply
  if (statusCode === undefined)
    return errMsg === undefined && data !== undefined ? 'turned away' : 'lost'
  if (statusCode === 200) return 'refused'
  if (statusCode === 413) return 'too large'
  if ([502, 503, 504].includes(statusCode)) return 'swallowed'
  return statusCode < 500 ? 'turned away' : 'stumbled'
}

/**
 * Nobody knows whether the server did the work: the same request may do it twice. An error of the app's own, such as a
 * refusal in its own words, comes after the answer.
 */
export const mayHaveArrived = (error: unknown): boolean =>
  error instanceof RequestFailed && ['stumbled', 'swallowed', 'lost'].includes(fateOf(error))

/** No answer came at all. For a mere question that is all that matters. */
export const isUnanswered = (error: unknown): boolean =>
  error instanceof RequestFailed && ['swallowed', 'lost'].includes(fateOf(error))

/**
 * Sends what mustn't be done twice. `note` is told whether it may have arrived: yes before it leaves, as an app that is
 * closed then never hears the answer, and no after a clear refusal. What is noted after success is the caller's affair.
 */
export async function attempt<R>(
  send: () => Promise<R>,
  note: (mayHaveArrived: boolean) => void,
): Promise<R> {
  // Without a network nothing leaves the phone.
  const leaves = networkType() !== 'none'
  if (leaves) note(true)
  try {
    return await send()
  } catch (error) {
    if (leaves) note(mayHaveArrived(error))
    throw error
  }
}
