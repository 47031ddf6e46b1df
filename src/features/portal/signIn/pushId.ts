import { settings } from '@/config/settings'
import { pushClientId } from '@/platform/push'
import { storage, storedText } from '@/platform/storage'

/** By what servers reach this phone with messages, as logins tell them. */
export const pushId = () => storedText('cid')

let tellServer = () => {}

/** Begins at the app's start, and may take until long after a login. */
export async function learnPushId(): Promise<void> {
  const id = await pushClientId(settings.pushKey)
  if (id && id !== pushId()) {
    storage.set('cid', id)
    tellServer()
  }
  tellServer = () => {}
}

/** `run` sends a login again that went out before the phone had its id, or with an older one. */
export function onNewPushId(run: () => void): void {
  if (settings.pushKey) tellServer = run
}
