import { settings } from '@/config/settings'
import { pushClientId } from '@/platform/push'
import { storage, storedText } from '@/platform/storage'

/** The id by which servers send messages to this phone. Each login tells it to them. */
export const pushId = () => storedText('cid')

let tellServer = () => {}

/** Asks for the id when the app starts. It may come long after a login. */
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
