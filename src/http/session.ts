import { storage, storedText } from '@/platform/storage'

let endLogin: () => void = () => {}
let ended = false // the login page has been shown and nobody has signed in since

/** `run` ends the login and shows the login page; it must take the token out of storage before it returns. */
export function onRefusedToken(run: () => void): void {
  endLogin = run
}

/** The login is over. What still goes out in nobody's name must not open the login page once more. */
export function loginEnded(): void {
  ended = true
}

/** The token that a request goes out with. */
export function tokenToSend(): string {
  const token = storedText('token')
  if (token) ended = false
  return token
}

/** A server refused `token`. Refusals that come late must not end the login that followed. */
export function tokenRefused(token: string): void {
  if (ended || token !== storedText('token')) return
  // Some editions sign in without a token: there is none that could have run out.
  if (!token && storage.get('hasLogin')) return
  ended = true
  endLogin()
}
