/**
 * All that a push server needs to reach this phone, as JSON text: an address, and the keys without which it can't send a
 * word. Comes once the app is kept on the phone; undefined where there is no push service or the user wants no notices.
 * `serverKey` is that server's public key: without it nobody may push. `asks` a user who hasn't said yet whether he wants
 * notices: Safari does so only if this is called in the moment of a tap.
 */
export async function pushClientId(serverKey: string, asks: boolean): Promise<string | undefined> {
  if (!serverKey || !('serviceWorker' in navigator) || !('Notification' in globalThis))
    return undefined
  try {
    if (asks && Notification.permission === 'default') await Notification.requestPermission()
    if (Notification.permission !== 'granted') return undefined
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
