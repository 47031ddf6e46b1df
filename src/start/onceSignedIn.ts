import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'

const EVERY = 10_000

/** Runs once a start: at the first look, ten seconds apart, that finds a network and a user. */
export function onceSignedIn(run: () => void): void {
  const timer = setInterval(() => {
    if (networkType() === 'none' || !storage.get('hasLogin')) return
    clearInterval(timer)
    run()
  }, EVERY)
}
