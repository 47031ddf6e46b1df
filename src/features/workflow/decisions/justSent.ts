import { text } from '@/common/stored'

// What this phone has just told the engine about bills, as long as answers and lists from before are still about.

/** The bills about which the engine got something, in that order. */
const sent: string[] = []

export const noteSent = (billno: string): void => void sent.push(billno)

/**
 * The user works on while an answer is on its way. Once something of his has reached the engine meanwhile, the answer is
 * older than that and would take it back: the engine is asked again. `about`: only what was sent of one bill counts.
 */
export async function upToDate<R>(ask: () => Promise<R>, about?: string): Promise<R> {
  const before = sent.length
  const answer = await ask()
  const meanwhile = sent.slice(before)
  const isOld = about === undefined ? meanwhile.length > 0 : meanwhile.includes(about)
  return isOld ? upToDate(ask, about) : answer
}

const decided = new Set<string>()

/** Takes a decided bill off the lists that still show it. */
export const takeOffLists = (billno: string): void => void decided.add(billno)

/** For lists of bills that wait: what they have loaded since is true again. */
export const isOffLists = (billno: unknown): boolean => decided.has(text(billno))
export const listsAreNew = (): void => decided.clear()
