import { settings } from '@/config/settings'
import { thisArea } from '@/config/thisArea'
import { storage, storedText } from '@/platform/storage'
import type { Reply, RequestOptions } from './client'
import { Refused, RequestFailed } from './failure'
import { httpUtil, MIS_BASE, WORKFLOW_BASE } from './httpUtil'

/** The envelope of the business server and the workflow engine. */
export interface MisReply<T = unknown> {
  code?: number | string
  msg?: string
  data?: T
  /** Some workflow replies tell it this way: with true, 1 or "true". */
  success?: boolean | number | string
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

const WHY_NAMELESS = 'whyNameless'

export const noteWhyNameless = (words?: string) => storage.remember(WHY_NAMELESS, words)

/** Why the user has no staff number (`userno`): in the business server's words, if it gave any. */
export function whyNameless(otherwise: string): string {
  const words = storedText(WHY_NAMELESS)
  return `业务系统尚未确认您的工号${words ? `：${words}` : otherwise}`
}

/** Who signed in while the business server was silent has no number yet, without which it refuses everything. */
function haveNumber(): void {
  if (storage.get('hasLogin') && !storedText('userno'))
    throw new RequestFailed({
      data: { msg: whyNameless('，此功能暂不可用。请稍后重试或重新登录') },
    })
}

const isYes = ({ success }: MisReply) => ['1', 'true'].includes(`${success}`)

/** Whether the server agreed: its `code` tells, and `success` in a reply without one. */
export const agrees = (reply: MisReply): boolean =>
  (reply.code ?? '') === '' ? isYes(reply) : isOk(reply)

/** The reply of a request for which `success` decides, whatever its `code`. */
export async function bySuccess<Reply extends MisReply>(request: Promise<Reply>): Promise<Reply> {
  const reply = await request
  return (reply.success ?? '') === '' ? reply : { ...reply, code: undefined }
}

export const NOT_TAKEN = '服务器未接收'

/** The same where `code` accepts only as the number 200: as a text it comes with a refusal, in words of success. */
export async function byNumber<Reply extends MisReply>(request: Promise<Reply>): Promise<Reply> {
  const reply = await request
  if (typeof reply.code !== 'string') return reply
  return { ...reply, code: NaN, msg: isOk(reply) ? NOT_TAKEN : reply.msg }
}

/** The same where only the text "true" accepts. */
export async function byText<Reply extends MisReply>(request: Promise<Reply>): Promise<Reply> {
  const reply = await request
  if (reply.success === 'true') return { ...reply, code: undefined }
  return { ...reply, code: NaN, msg: agrees(reply) || isYes(reply) ? NOT_TAKEN : reply.msg }
}

/** The same where one of them is enough. */
export async function byEither<Reply extends MisReply>(request: Promise<Reply>): Promise<Reply> {
  const reply = await request
  return isYes(reply) ? { ...reply, code: undefined } : reply
}

/** A reply in which the server agreed: nothing is left to be judged. */
export type Agreed<Reply> = Omit<Reply, 'code' | 'success'>

/** The reply when the server agreed; rejects `Refused` with its words otherwise. */
export async function accepted<Reply extends MisReply>(
  request: Promise<Reply>,
): Promise<Agreed<Reply>> {
  const reply = await request
  if (agrees(reply)) return reply
  throw new Refused({ data: reply })
}

/** The body of a 200 answer of the business server, whatever its `code`; else rejects `RequestFailed`. */
export async function postMis<T = unknown>(
  path: string,
  body: unknown,
  type: 'json' | '' = 'json',
  options?: Pick<RequestOptions, 'once' | 'unasked' | 'onProgress'>,
): Promise<MisReply<T>> {
  haveNumber()
  return bodyOf(httpUtil.post<MisReply<T>>(MIS_BASE + path, body, type, options))
}

/** The same for the workflow engine, which takes forms unless told otherwise. */
export async function postWorkflow<T = unknown>(
  path: string,
  body: unknown,
  type: 'json' | 'json1' | '' = '',
): Promise<MisReply<T>> {
  haveNumber()
  // Where the phone keeps the bills, their pages ask the engine only whether it knows more.
  const unasked = thisArea.isShowAgency && path.startsWith('get')
  return bodyOf(httpUtil.post<MisReply<T>>(WORKFLOW_BASE + path, body, type, { unasked }))
}

export async function bodyOf<T>(request: Promise<Reply<T>>): Promise<T> {
  try {
    return (await request).data
  } catch (reply) {
    throw new RequestFailed(reply as Reply)
  }
}
