import { settings } from '@/config/settings'
import { pushClientId } from '@/platform/push'
import { storage, storedText } from '@/platform/storage'

/** The id by which servers send messages to this phone. Each login tells it to them. */
export const pushId = () => storedText('cid')

let learning = Promise.resolve()

/** Asks the phone for the id, and its user, if it `asks`, whether he wants messages. It may come long after a login. */
export function learnPushId(asks: boolean): Promise<void> {
  return (learning = learn(asks))
}

async function learn(asks: boolean): Promise<void> {
  const id = await pushClientId(settings.pushKey, asks)
  if (id) storage.set('cid', id)
}

/** `run` sends a login again that went out before the phone had its id, or with an older one: `told`. */
export async function onNewPushId(told: string, run: () => void): Promise<void> {
  await learning
  if (pushId() !== told) run()
}
