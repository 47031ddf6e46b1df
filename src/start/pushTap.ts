import { text } from '@/common/stored'
import { toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { messageAddress, openOutside } from '@/features/portal'

/** The outside page that a tapped push message names; undefined when it names none. */
export function pushedAddress(payload: unknown): string | undefined {
  if (typeof payload !== 'object' || payload === null) return undefined
  const { url, query } = payload as { url?: unknown; query?: unknown }
  return text(url) ? messageAddress({ url: text(url), query: queryMembers(query) }) : undefined
}

function queryMembers(query: unknown): Record<string, unknown> {
  const members: unknown = typeof query === 'string' && text(query) ? JSON.parse(query) : query
  return typeof members === 'object' && members !== null ? { ...members } : {}
}

export function openPushed(payload: unknown): void {
  if (!storage.get('hasLogin')) return toast('请登录')
  try {
    const url = pushedAddress(payload)
    if (url) void openOutside(url)
  } catch {
    // Nobody on this phone can mend what the sender wrote.
  }
}
