import { networkType } from '@/platform/network'
import { RequestFailed, type Fate } from './failure'

/** What became of a request. If the phone itself failed, such as for want of room, the answer counts as lost. */
export const fateOf = (error: unknown): Fate =>
  error instanceof RequestFailed ? error.fate : 'lost'

/** No answer came at all. */
export const isSilence = (fate: Fate): boolean => fate === 'swallowed' || fate === 'lost'

/** The same, told by the error. Enough for a request that only asks: it can simply go out again. */
export const isUnanswered = (error: unknown): boolean =>
  error instanceof RequestFailed && isSilence(error.fate)

/**
 * Nobody knows whether the server did the work: the same request may do it twice. An error of the app's own, such as a
 * refusal in its own words, comes after the answer.
 */
export const mayHaveArrived = (error: unknown): boolean =>
  error instanceof RequestFailed && (isSilence(error.fate) || error.fate === 'stumbled')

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
