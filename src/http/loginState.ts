import { storage, storedText } from '@/platform/storage'
import { isBusinessServer } from './serverAddress'

let endLogin: () => void = () => {}
let ended = false // the login page has been shown and nobody has signed in since
let goesOn = false // the user works on with what lies on the phone

/** `run` ends the login and shows the login page; it must take the login out of storage before it returns. */
export function onRefusedLogin(run: () => void): void {
  endLogin = run
}

/** The login is over. What still goes out in nobody's name must not open the login page once more. */
export function loginEnded(): void {
  ended = true
  goesOn = false
}

/** The user works on without a login. From now on only a refusal of the business server opens the login page again. */
export function goOnWithoutLogin(): void {
  ended = false
  goesOn = true
}

/** In whose name requests go out: the token tells, or the user's number where a login brings none. */
const currentLogin = () =>
  storedText('token') || (storage.get('hasLogin') ? storedText('userno') : '')

/** The login that a request goes out with. */
export function loginToSend(): string {
  const login = currentLogin()
  if (login) ended = goesOn = false
  return login
}

/** The server behind `url` refused `login`. If the user has signed in anew meanwhile, his new login stays. */
export function loginRefused(login: string, url: string, unasked = false): void {
  if (ended || login !== currentLogin() || (goesOn && unasked)) return
  // Whoever signed in without a token is known to the business server alone.
  const hasNoToken = goesOn || (storage.get('hasLogin') && !storedText('token'))
  if (hasNoToken && !isBusinessServer(url)) return
  ended = true
  endLogin()
}
