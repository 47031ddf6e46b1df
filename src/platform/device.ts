import { placeOf } from './navigation/address'
import { browserHistory } from './navigation/browserHistory'
import { homeOf } from './navigation/registry'
import { storage } from './storage'

/** The version of the installed app; the build writes it in. */
export const appVersion = {
  name: String(import.meta.env.VITE_VERSION_NAME || '2.0.7'),
  code: Number(import.meta.env.VITE_VERSION_CODE || 200),
}

/** One lasting id for this installation: a browser tells no number of the phone itself. */
export function deviceId(): string {
  const known = storage.get<string>('deviceUuid')
  if (known) return known
  const id = createUuid()
  storage.set('deviceUuid', id)
  return id
}

/**
 * Starts the app afresh at its first page, from which neither the back nor the forward key leads to any of before. What
 * the address says beside the page stays.
 */
export async function restart(): Promise<void> {
  await browserHistory.toLowest()
  await browserHistory.cutForward()
  const home = homeOf(placeOf(browserHistory.address()).path)
  const { pathname, search } = window.location
  window.history.replaceState(null, '', `${pathname}${search}#${home}`)
  window.location.reload()
}

/** All that stands in the browser's address line. */
export const fullAddress = (): string => window.location.href

/** The parameters that the app itself was opened with (not those of a page). */
export function launchQuery(): URLSearchParams {
  return new URLSearchParams(typeof document === 'undefined' ? '' : window.location.search)
}

// `crypto.randomUUID` is missing where the app is served without HTTPS.
function createUuid(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6] & 0x0f) | 0x40
  bytes[8] = (bytes[8] & 0x3f) | 0x80
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}
