import { networkType } from '@/platform/network'
import { storage, storedText } from '@/platform/storage'

const EVERY = 10_000

const isSignedIn = () => storage.get('hasLogin') === true

/** Looks every ten seconds, and runs once for each user: as soon as he is signed in and has a network. */
export function onceSignedIn(run: () => void, isHere = isSignedIn): void {
  let ranFor: string | undefined
  setInterval(() => {
    if (networkType() === 'none' || !isHere() || ranFor === storedText('userno')) return
    ranFor = storedText('userno')
    run()
  }, EVERY)
}
