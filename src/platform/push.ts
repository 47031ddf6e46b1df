const worker = () => navigator.serviceWorker?.getRegistration()

/** A registration id for this phone with the browser's push service; undefined where there is none. */
export async function pushClientId(): Promise<string | undefined> {
  try {
    const subscription = await (await worker())?.pushManager?.getSubscription()
    return subscription?.endpoint
  } catch {
    return undefined
  }
}

/** Calls `run` with the payload of each push message that the user taps. */
export function onPushTap(run: (payload: unknown) => void): () => void {
  const hear = (event: MessageEvent<unknown>) => {
    const message = event.data
    if (typeof message === 'object' && message && 'pushTap' in message) run(message.pushTap)
  }
  navigator.serviceWorker?.addEventListener('message', hear)
  return () => navigator.serviceWorker?.removeEventListener('message', hear)
}
