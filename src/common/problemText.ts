import { RequestFailed } from '@/http/failure'
import { StorageFullError } from '@/platform/storage'

/** Why a request or a save failed, in words for the user: no word of SQL. */
export function problemText(error: unknown): string {
  const told = error instanceof RequestFailed || error instanceof StorageFullError
  return told ? error.message : '数据未能保存到手机，请重试'
}
