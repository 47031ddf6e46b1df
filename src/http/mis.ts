import { settings } from '@/config/settings'
import { storedText } from '@/platform/storage'
import type { Reply } from './client'
import { RequestFailed } from './failure'
import { httpUtil, MIS_BASE, WORKFLOW_BASE } from './httpUtil'

/** The envelope of the business server and the workflow engine. */
export interface MisReply<T = unknown> {
  code?: number | string
  msg?: string
  data?: T
  /** Some workflow replies tell it this way instead of by `code`. */
  success?: boolean
}

export interface Identity {
  appId: string
  ltdNo: string
  userNo: string
}

/** What nearly every body for the business server begins with. */
export function identity(): Identity {
  return { appId: settings.appId, ltdNo: storedText('ltdno'), userNo: storedText('userno') }
}

export function isOk(reply: MisReply): boolean {
  return Number(reply.code) === 200
}

/** The body of a 200 answer of the business server, whatever its `code`; else rejects `RequestFailed`. */
export function postMis<T = unknown>(
  path: string,
  body: unknown,
  type: 'json' | '' = 'json',
): Promise<MisReply<T>> {
  return bodyOf(httpUtil.post<MisReply<T>>(MIS_BASE + path, body, type))
}

/** The same for the workflow engine, which takes forms unless told otherwise. */
export function postWorkflow<T = unknown>(
  path: string,
  body: unknown,
  type: 'json' | 'json1' | '' = '',
): Promise<MisReply<T>> {
  return bodyOf(httpUtil.post<MisReply<T>>(WORKFLOW_BASE + path, body, type))
}

export async function bodyOf<T>(request: Promise<Reply<T>>): Promise<T> {
  try {
    return (await request).data
  } catch (reply) {
    throw new RequestFailed(reply as Reply)
  }
}
