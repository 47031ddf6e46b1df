import { text } from '@/common/stored'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'

/** The outside page that a tapped push message names; undefined when it names none. */
export function pushedAddress(payload: unknown): string | undefined {
  if (typeof payload !== 'object' || payload === null) return undefined
  const { url, query } = payload as { url?: unknown; query?: unknown }
  if (!text(url)) return undefined
  const pairs = Object.entries(queryMembers(query)).map(([name, value]) => `${name}=${value}`)
  return pairs.length ? `${url}?${pairs.join('&')}` : String(url)
}

function queryMembers(query: unknown): object {
  const members: unknown = typeof query === 'string' && text(query) ? JSON.parse(query) : query
  return typeof members === 'object' && members !== null ? members : {}
}

export function openPushed(payload: unknown): void {
  if (!storedText('token')) return toast('请登录')
  try {
    const url = pushedAddress(payload)
    if (url) navigation.open('/pages/webfolder/externalChain', { url }).catch(() => {})
  } catch {
    // Nobody on this phone can mend what the sender wrote.
  }
}
