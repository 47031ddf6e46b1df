import type { PlatformError, Reply } from './client'

const NO_REPLY = '网络异常，请稍后重试'

/** A request that brought no usable answer; `message` is fit to be shown. */
export class RequestFailed extends Error {
  constructor(readonly reply: Partial<Reply>) {
    super(failureText(reply))
    this.name = 'RequestFailed'
  }
}

/** The server understood and said no: the same request would bring the same answer. */
export class Refused extends RequestFailed {}

/** Nobody knows whether the server got the request: the line broke, or the time ran out. */
export const isUnanswered = (error: unknown): boolean =>
  error instanceof RequestFailed &&
  error.reply.errMsg !== undefined &&
  error.reply.statusCode === undefined

/** The server's own words for a failure: its `msg`, or its `exception`, a text or the first of a list. */
export function failureText(reply: Partial<Reply> | undefined): string {
  const body = (reply?.data ?? {}) as PlatformError & { msg?: unknown }
  const [first] = [body.exception ?? []].flat()
  return String(body.msg || first || NO_REPLY)
}
