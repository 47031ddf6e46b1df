import { inForeground } from './foreground'

/** Keeps the screen on until the function that it gives is called. A phone that saves its battery may refuse. */
export function keepScreenOn(): () => void {
  let lock: Promise<WakeLockSentinel | undefined> | undefined
  const ended = new AbortController()

  function ask() {
    if (inForeground()) lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  ask()
  // The browser takes it away whenever the app leaves the screen.
  document.addEventListener('visibilitychange', ask, { signal: ended.signal })

  return () => {
    ended.abort()
    void lock?.then((held) => held?.release())
  }
}
