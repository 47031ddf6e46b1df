import { settings } from '@/config/settings'
import { absoluteUrl } from '@/platform/http'
import { storage } from '@/platform/storage'

/** Kept: phones drop a page in the background and load it again when the user returns. */
const KEPT = 'trustedSites'
const MOST = 200 // each message has an address of its own
let named = storage.get<string[]>(KEPT) ?? []

/** A web address; undefined for anything else ("javascript:…", a path, free text). */
export function webAddress(text: string): URL | undefined {
  try {
    return /^https?:\/\//i.test(text) ? new URL(text) : undefined
  } catch {
    return undefined
  }
}

/** Notes an address that the utility's own servers named. */
export function trustAddress(address: string): void {
  const href = webAddress(address)?.href
  if (!href || named.includes(href)) return
  named = [...named, href].slice(-MOST)
  storage.remember(KEPT, named)
}

/**
 * Whether a page at this address may be handed the user's token. Its origin alone says nothing: behind one web server
 * the app shares it with all other servers, and with every file that somebody has uploaded there.
 */
export function isTrusted(address: string): boolean {
  const asked = webAddress(address)
  if (!asked) return false
  const { engineeringUrl, inspectionUrl, workOrderUrl } = settings
  return (
    named.includes(asked.href) ||
    [engineeringUrl, inspectionUrl, workOrderUrl].some((app) => liesBelow(asked, app))
  )
}

function liesBelow({ origin, pathname }: URL, app: string): boolean {
  const top = new URL(absoluteUrl(app))
  // A server may take these for a way up, out of the web app.
  if (/%(2e|2f|5c)|;/i.test(pathname)) return false
  return origin === top.origin && `${pathname}/`.startsWith(top.pathname.replace(/\/?$/, '/'))
}
