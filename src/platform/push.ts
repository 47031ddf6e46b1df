/**
 * All that a push server needs to reach this phone, as JSON text: an address, and the keys without which it can't send a
 * word. Comes once the app is kept on the phone; undefined where there is no push service or the user wants no notices.
 * `serverKey` is that server's public key: without it nobody may push.
 */
export async function pushClientId(serverKey: string): Promise<string | undefined> {
  if (!serverKey || !('serviceWorker' in navigator)) return undefined
  try {
    const { pushManager } = await navigator.serviceWorker.ready
    const subscription =
      (await pushManager.getSubscription()) ??
      (await pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: serverKey }))
    return JSON.stringify(subscription)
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
