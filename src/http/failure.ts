import type { PlatformError, Reply } from './client'

const NO_REPLY = '网络异常，请检查网络后重试'
export const NO_SERVER = '服务器暂时无法访问，请稍后重试'
const NO_WORDS = '操作失败，请稍后重试'
const TOO_LARGE = '文件太大，服务器不接收'

/** A request that brought no usable answer; `message` is fit to be shown. */
export class RequestFailed extends Error {
  constructor(readonly reply: Partial<Reply>) {
    super(failureText(reply))
    this.name = 'RequestFailed'
  }
}

/** The server understood and said no: the same request would bring the same answer. */
export class Refused extends RequestFailed {}

/** A gateway in front of the server lost it, perhaps after the work was done. */
const isLostBehindGateway = (statusCode = 0) => [502, 503, 504].includes(statusCode)

/** Nothing tells why but the line. */
export const isWordless = (error: unknown): boolean =>
  error instanceof RequestFailed && error.message === NO_REPLY

/** The server's own words for a failure: its `msg`, or its `exception`, a text or the first of a list. */
export function failureText(reply: Partial<Reply> | undefined): string {
  if (reply?.statusCode === 413) return TOO_LARGE // a gateway's own words are a page in English
  const body = (reply?.data ?? {}) as PlatformError & { msg?: unknown }
  const [first] = [body.exception ?? []].flat()
  const isAnswer = typeof reply?.data === 'object' && reply.data !== null
  const words = body.msg || first
  if (!words && isLostBehindGateway(reply?.statusCode)) return NO_SERVER
  return String(words || (isAnswer ? NO_WORDS : NO_REPLY))
}
