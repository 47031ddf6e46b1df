import type { PlatformError, Reply } from './client'

const NO_REPLY = '网络异常，请检查网络后重试'
export const NO_SERVER = '服务器暂时无法访问，请稍后重试'
const NO_WORDS = '操作失败，请稍后重试'
const TOO_LARGE = '文件太大，服务器不接收'

/**
 * What became of a request that failed.
 * - `refused`: the server looked into it and said no.
 * - `sent back`: by a bare status. The server finds it wrong, or a gateway lets nothing through.
 * - `turned away`: nobody looked into it, for want of a login. `too large`: neither, for its size.
 * - `stumbled`: the server fell over it, perhaps after its work was done.
 * - `swallowed`: a gateway lost the server, perhaps after that.
 * - `lost`: the line broke or the time ran out.
 */
export type Fate =
  'refused' | 'sent back' | 'turned away' | 'too large' | 'stumbled' | 'swallowed' | 'lost'

function fateOfReply({ statusCode, errMsg, data }: Partial<Reply>): Fate {
  if (statusCode === undefined)
    return errMsg === undefined && data !== undefined ? 'turned away' : 'lost'
  // A gateway may say 400, too, for want of a login: its refusals have an `errorCode`.
  const isChecked = [400, 422].includes(statusCode) && !(data as PlatformError | null)?.errorCode
  if (isChecked && !wordsOf({ data })) return 'sent back'
  if (statusCode === 200 || isChecked) return 'refused'
  if (statusCode === 413) return 'too large'
  if ([502, 503, 504].includes(statusCode)) return 'swallowed'
  return statusCode < 500 ? 'turned away' : 'stumbled'
}

/** A request that brought no usable answer; `message` is fit to be shown. */
export class RequestFailed extends Error {
  constructor(readonly reply: Partial<Reply>) {
    super(failureText(reply))
    this.name = 'RequestFailed'
  }

  get fate(): Fate {
    return fateOfReply(this.reply)
  }
}

/** The server understood and said no: the same request would bring the same answer. */
export class Refused extends RequestFailed {
  override get fate(): Fate {
    return 'refused'
  }
}

/** No server gave a reason: the message tells only of the network. */
export const isWordless = (error: unknown): boolean =>
  error instanceof RequestFailed && error.message === NO_REPLY

/** What a server says itself: its `msg`, or its `exception`, a text or the first of a list. */
export function wordsOf({ data }: Partial<Reply>): unknown {
  const { msg, exception = [] } = (data ?? {}) as PlatformError & { msg?: unknown }
  return msg || [exception].flat()[0]
}

/** Those words for a failure, or the app's own where there are none. */
export function failureText(reply: Partial<Reply> = {}): string {
  const fate = fateOfReply(reply)
  if (fate === 'too large') return TOO_LARGE // a gateway's own words are a page in English
  const words = wordsOf(reply)
  if (!words && fate === 'swallowed') return NO_SERVER
  const isAnswer = typeof reply.data === 'object' && reply.data !== null
  return String(words || (isAnswer ? NO_WORDS : NO_REPLY))
}
