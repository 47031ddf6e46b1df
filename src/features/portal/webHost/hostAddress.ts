import { storedText } from '@/platform/storage'
import { isTrusted } from '../menus/trustedAddresses'

/** How an outside web app is told who its user is. Nothing is encoded: the apps read it as it stands. */
export type Signature = (url: string) => string

const token = () => storedText('token')

/** Adds to what the address may ask already. */
const asking = (url: string, query: string) => `${url}${url.includes('?') ? '&' : '?'}${query}`

export const asLink: Signature = (url) => asking(url, `platform=app&token=${token()}`)

export const asWorkOrder: Signature = (url) =>
  asking(url, `platform=app&userId=${storedText('userId')}&token=${token()}`)

export const asInspection: Signature = (url) => `${url}?token=${token()}&type=mobile`

export const asOwnApp: Signature = (url) => `${url}?token=${token()}&userNo=${storedText('userno')}`

export const plain: Signature = (url) => url

/** The address to load; undefined for anything but a web page. Strangers get no token. */
export function hostAddress(url: string, sign: Signature): string | undefined {
  if (!/^https?:\/\//i.test(url) || !URL.canParse(url)) return undefined
  return isTrusted(url) ? sign(url) : url
}
