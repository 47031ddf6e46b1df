import { registerSW } from 'virtual:pwa-register'

/**
 * Keeps the app on the phone, so that it starts without a network. A new version waits until `apply`
 * is called or every window has closed: a reload by itself could take away what is being typed.
 */
export function keepOffline(newVersion: (apply: () => void) => void): void {
  const update = registerSW({
    onNeedRefresh: () => newVersion(() => void update(true)),
    onRegisterError: (error) => console.error(error),
  })
}
