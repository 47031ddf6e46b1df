import { storage, storedText } from '@/platform/storage'
import { isBusinessServer } from './serverAddress'

let endLogin: () => void = () => {}
let ended = false // the login page has been shown and nobody has signed in since

/** `run` ends the login and shows the login page; it must take the login out of storage before it returns. */
export function onRefusedLogin(run: () => void): void {
  endLogin = run
}

/** The login is over. What still goes out in nobody's name must not open the login page once more. */
export function loginEnded(): void {
  ended = true
}

/** In whose name requests go out: the token tells, or the user's number where a login brings none. */
const currentLogin = () =>
  storedText('token') || (storage.get('hasLogin') ? storedText('userno') : '')

/** The login that a request goes out with. */
export function loginToSend(): string {
  const login = currentLogin()
  if (login) ended = false
  return login
}

/** The server behind `url` refused `login`. Refusals that come late must not end the login that followed. */
export function loginRefused(login: string, url: string): void {
  if (ended || login !== currentLogin()) return
  // Whoever signed in without a token is known to the business server alone.
  if (!storedText('token') && storage.get('hasLogin') && !isBusinessServer(url)) return
  ended = true
  endLogin()
}
