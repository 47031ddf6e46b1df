/** The bills about which the engine got something from this phone, in that order. */
const sent: string[] = []

export const noteSent = (billno: string): void => void sent.push(billno)

/**
 * The user works on while an answer is on its way. Once something of his has reached the engine meanwhile, the answer is
 * older than that and would take it back: the engine is asked again. `about`: only what was sent of one bill counts.
 */
export async function currentAnswer<R>(ask: () => Promise<R>, about?: string): Promise<R> {
  const before = sent.length
  const answer = await ask()
  const meanwhile = sent.slice(before)
  const isOld = about === undefined ? meanwhile.length > 0 : meanwhile.includes(about)
  return isOld ? currentAnswer(ask, about) : answer
}
