import { absoluteUrl } from '@/platform/http'
import { storedText } from '@/platform/storage'
import { isTrusted, webAddress } from '../menus/trustedAddresses'

/** How an outside web app is told who its user is. Nothing is encoded: the apps read it as it stands. */
export type Signature = (url: string) => string

const token = () => storedText('token')

/** Appends a query, also to an address that has one already. */
const asking = (url: string, query: string) => `${url}${url.includes('?') ? '&' : '?'}${query}`

export const asLink: Signature = (url) => asking(url, `platform=app&token=${token()}`)

/** The work orders expect a "?" of their own, whatever the address asks before it. */
export const asWorkOrder: Signature = (url) =>
  `${url}?platform=app&userId=${storedText('userId')}&token=${token()}`

export const asInspection: Signature = (url) => `${url}?token=${token()}&type=mobile`

export const asOwnApp: Signature = (url) => `${url}?token=${token()}&userNo=${storedText('userno')}`

export const unsigned: Signature = (url) => url

/** The address to load; undefined for anything but an outside web page. Strangers get no token. */
export function hostAddress(url: string, sign: Signature): string | undefined {
  const address = webAddress(url)
  if (!address || isThisApp(address)) return undefined
  return isTrusted(url) ? sign(url) : url
}

/** The app never opens itself in a frame: it would be signed in there, and do whatever the rest of the address says. */
function isThisApp({ origin, pathname }: URL): boolean {
  return origin === new URL(absoluteUrl('/')).origin && /^\/+(index(\.html)?)?$/.test(pathname)
}
