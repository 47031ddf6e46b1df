import { storage } from '@/platform/storage'
import { attempt } from './attempt'

const KEY = 'wordsInDoubt'
const inDoubt = () => storage.get<Record<string, string[]>>(KEY) ?? {}

/**
 * The words with which `what` ends for good, such as the remark on an inspection. A server that has ended it already,
 * perhaps by a try whose answer was lost, refuses them and doesn't tell which words it took.
 */
export function lastWords(what: string, words: string) {
  const earlier = inDoubt()[what] ?? []
  const note = (sent?: string[]) => storage.remember(KEY, { ...inDoubt(), [what]: sent })
  return {
    send: <R>(request: () => Promise<R>): Promise<R> =>
      attempt(request, (mayHaveArrived) => note(mayHaveArrived ? [...earlier, words] : earlier)),
    /** Every try that may have arrived had these words, and there was one. */
    areThere: earlier.length > 0 && earlier.every((each) => each === words),
    forget: () => note(),
  }
}
