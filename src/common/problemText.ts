import { toDoTables } from '@/common/sqllite_utils/schema'
import { NO_SERVER, RequestFailed } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { isPhoneFull } from '@/platform/phoneFull'
import { AppServerError } from '@/platform/serviceWorker'
import { StorageFullError } from '@/platform/storage'

/** What went wrong, in words for the user. */
export class Problem extends Error {}

/** A page was opened without what it is about: trying again won't help, going back does. */
export class NothingOpened extends Problem {}

/** The phone has these tables only once it has worked with offline bills. */
const isWithoutToDos = (error: unknown) =>
  toDoTables.some((table) => String(error).includes(`no such table: ${table}`))

/** Whether only the way back helps. */
export const isHopeless = (error: unknown) =>
  error instanceof NothingOpened || isWithoutToDos(error)

export const PHONE_FULL = '手机存储空间不足'

/** Why a request or a save failed, in words for the user: no word of SQL. */
export function problemText(error: unknown, otherwise = '数据未能保存到手机，请重试'): string {
  if (isWithoutToDos(error)) return '未启用离线待办'
  if (isPhoneFull(error)) return PHONE_FULL
  if (error instanceof AppServerError) return NO_SERVER
  const told = [Problem, RequestFailed, StorageFullError].some((kind) => error instanceof kind)
  return told ? (error as Error).message : otherwise
}

/** Why there is nothing to show. */
export const loadProblem = (error: unknown): string => problemText(error, '加载失败，请重试')

/** Tells the user what went wrong. */
export const complain = (error: unknown): void => toast(problemText(error), { icon: 'fail' })
