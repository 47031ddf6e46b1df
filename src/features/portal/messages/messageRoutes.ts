import { unifyPlatApi } from '@/api/unifyPlatApi'
import { isRecord, parsed } from '@/common/json'
import { text } from '@/common/stored'
import { storage, storedText } from '@/platform/storage'

/** Asks once a login where the platform's web apps live. */
export async function getNotcieConfig(): Promise<void> {
  if (storedText('notcieConfig')) return
  try {
    const setting = await unifyPlatApi.getAppVersion('MESSAGE_APP_PATH')
    storage.set('notcieConfig', text(setting.value))
  } catch {
    // Asked for again when the next page needs it.
  }
}

/** The address prefix of a web app, '' when none is known. */
export function filterUrl(app: string): string {
  const prefixes = parsed(storedText('notcieConfig'))
  if (!app || !Array.isArray(prefixes)) return ''
  return text(prefixes.find((prefix) => isRecord(prefix) && prefix.app === app)?.url)
}
