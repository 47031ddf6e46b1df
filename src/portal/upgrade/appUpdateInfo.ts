import { unifyPlatApi } from '@/api/unifyPlatApi'
import { text } from '@/common/stored'
import { storage, storedText } from '@/platform/storage'

/** What the platform tells about the newest version of the app. */
export interface AppUpdateInfo {
  version: string
  /** Where its package lies. */
  url: string
  /** The text "false" leaves the user no choice. */
  ignorable?: unknown
  /** How the utility calls its system. */
  systemName?: string
}

/** Asks the platform and keeps the answer for later checks; fails without touching what is kept. */
export async function refreshUpdateInfo(): Promise<void> {
  const { data } = await unifyPlatApi.getAppVersion('UniAppInfo')
  storage.set('appMsg', text(data?.value))
}

export function storedUpdateInfo(): Partial<AppUpdateInfo> {
  return readUpdateInfo(storedText('appMsg'))
}

export function readUpdateInfo(json: string): Partial<AppUpdateInfo> {
  try {
    const info: unknown = JSON.parse(json)
    return typeof info === 'object' && info ? info : {}
  } catch {
    return {}
  }
}
