import { unifyPlatApi } from '@/api/unifyPlatApi'
import { isRecord, parsed } from '@/common/json'
import { text } from '@/common/stored'
import { storage, storedText } from '@/platform/storage'

/** What the platform tells about the newest version of the app. */
export interface AppUpdateInfo {
  version: string
  /** The text "false" leaves the user no choice. */
  ignorable?: unknown
  /** How the utility calls its system. */
  systemName?: string
}

/** Asks the platform and keeps the answer for later checks; fails without touching what is kept. */
export async function refreshUpdateInfo(): Promise<void> {
  const setting = await unifyPlatApi.getAppVersion('UniAppInfo')
  storage.set('appMsg', text(setting.value))
}

export function storedUpdateInfo(): Partial<AppUpdateInfo> {
  return readUpdateInfo(storedText('appMsg'))
}

export function readUpdateInfo(json: string): Partial<AppUpdateInfo> {
  const info = parsed(json)
  return isRecord(info) ? info : {}
}
