export const inForeground = (): boolean => document.visibilityState === 'visible'

/** Told whenever the app comes to the foreground or leaves it. */
export function onForeground(run: (now: boolean) => void): void {
  document.addEventListener('visibilitychange', () => run(inForeground()))
}
