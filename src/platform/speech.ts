/** Reads a text aloud; a new text cuts off the one before it. */
export function speak(text: string): void {
  if (!('speechSynthesis' in window)) return
  speechSynthesis.cancel()
  const utterance = new SpeechSynthesisUtterance(text)
  utterance.lang = 'zh-CN'
  speechSynthesis.speak(utterance)
}

/** Browsers' speech recognition, which the standard types don't have. */
interface Recognition extends EventTarget {
  lang: string
  start(): void
  stop(): void
}
interface RecognitionEvent extends Event {
  results: ArrayLike<ArrayLike<{ transcript: string }>>
}
type Recogniser = new () => Recognition

function recogniser(): Recogniser | undefined {
  const host = window as { SpeechRecognition?: Recogniser; webkitSpeechRecognition?: Recogniser }
  return host.SpeechRecognition ?? host.webkitSpeechRecognition
}

export const canListen = (): boolean => recogniser() !== undefined

/**
 * Listens to one phrase; '' when nothing was understood. Undefined when nobody listens: most browsers ask a service of
 * Google's, which many phones don't reach.
 */
export function listen(timeout = 10_000): Promise<string | undefined> {
  const Recogniser = recogniser()
  if (!Recogniser) return Promise.resolve(undefined)
  return new Promise((resolve) => {
    const recognition = new Recogniser()
    recognition.lang = 'zh-CN'
    recognition.addEventListener('result', (event) =>
      resolve((event as RecognitionEvent).results[0]?.[0]?.transcript),
    )
    recognition.addEventListener('error', (event) => {
      if ((event as Event & { error?: string }).error !== 'no-speech') resolve(undefined)
    })
    // The end follows every outcome, errors too; after a result it changes nothing.
    recognition.addEventListener('end', () => resolve(''))
    recognition.start()
    setTimeout(() => recognition.stop(), timeout)
    setTimeout(resolve, timeout + 3000) // not every phone's recogniser answers that
  })
}
