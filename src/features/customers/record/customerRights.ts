import { storedText } from '@/platform/storage'

/** What the user's menu allows here besides reading; the portal keeps it with the menu. */
export function rightsTo(what: 'forBusiness' | 'searchMeter'): { fname?: string }[] {
  try {
    const all: unknown = JSON.parse(storedText('btnList'))
    return Array.isArray(all) ? all.filter((right) => right?.url === what) : []
  } catch {
    return []
  }
}
