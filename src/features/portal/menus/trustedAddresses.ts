import { thisArea } from '@/config/thisArea'
import { absoluteUrl } from '@/platform/http'
import { storage } from '@/platform/storage'

/** Kept: phones drop a page in the background and load it again when the user returns. */
const KEPT = 'trustedSites'
const trusted = new Set(storage.get<string[]>(KEPT))

/** The origin of a web address, '' for anything else ("javascript:…", a path, free text). */
function originOf(address: string): string {
  if (!/^https?:\/\//i.test(address)) return ''
  return URL.canParse(address) ? new URL(address).origin : ''
}

/** Notes the origin of an address that came from the utility's own servers. */
export function trustAddress(address: string): void {
  const origin = originOf(address)
  if (!origin || trusted.has(origin)) return
  trusted.add(origin)
  try {
    storage.set(KEPT, [...trusted])
  } catch {
    // On a full phone it holds until the page is loaded again.
  }
}

/** Whether a page at this address may be handed the user's token. */
export function isTrusted(address: string): boolean {
  const origin = originOf(address)
  const { URL_BASE, unifyPlatUrl, unifyPlatApiuser } = thisArea
  const own = [absoluteUrl('/'), URL_BASE, unifyPlatUrl, unifyPlatApiuser].map(originOf)
  return origin !== '' && (trusted.has(origin) || own.includes(origin))
}
