import { networkType } from '@/platform/network'
import { storage, storedText } from '@/platform/storage'

const EVERY = 10_000

const isSignedIn = () => storage.get('hasLogin') === true

/** Runs once for each user: at the first look, ten seconds apart, that finds him and a network. */
export function onceSignedIn(run: () => void, isHere = isSignedIn): void {
  let ranFor: string | undefined
  setInterval(() => {
    if (networkType() === 'none' || !isHere() || ranFor === storedText('userno')) return
    ranFor = storedText('userno')
    run()
  }, EVERY)
}
