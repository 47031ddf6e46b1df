import type { Pick } from './histories'

interface Fate {
  /** How a request fails that never got to the server's work, and how one that did. */
  before?: object
  after?: object
}

export const fallenOver = { statusCode: 500, data: {} }

/** What becomes of requests, the usual case first. */
const fates: Record<string, Fate> = {
  'all is well': {},
  'there is no line': { before: { errMsg: 'request:fail' } },
  'the server refuses everything': { before: { statusCode: 200, data: { msg: '系统维护中' } } },
  'the answer is lost': { after: { errMsg: 'request:fail timeout' } },
  'the server falls over': { before: fallenOver },
  'the server falls over after its work': { after: fallenOver },
  'the gateway loses the server after its work': { after: { statusCode: 502 } },
}
const delays = ['', '', 'slow answers', 'slow requests'] as const

/** A request fails, as the app that runs now hears of it. */
export async function fail(reply: object): Promise<never> {
  const { RequestFailed } = await import('@/http/failure')
  throw new RequestFailed(reply)
}

/** For histories: the way from the app to a server that nobody can count on. */
export function badLine() {
  let fate = 'all is well'
  let delay: (typeof delays)[number] = ''
  let underWay: (() => void)[] = []
  const waits = async (when: typeof delay) => {
    if (delay === when) await new Promise<void>((go) => underWay.push(go))
  }

  return {
    /** From now on it is otherwise, and tells how. */
    turns(pick: Pick): string {
      fate = pick(['all is well', ...Object.keys(fates)])
      delay = pick(delays)
      return `(${[fate, delay].filter(Boolean).join(', ')})`
    },

    async carries<Answer>(work: () => Promise<Answer>): Promise<Answer> {
      await waits('slow requests')
      const { before, after } = fates[fate]
      if (before) await fail(before)
      const answer = await work()
      await waits('slow answers')
      if (after) await fail(after)
      return answer
    },

    /** Something slow gets through, if there is any. */
    goesOn(pick: Pick = ([first]) => first): boolean {
      const [next] = underWay.splice(pick([0, 1, 2]) % (underWay.length || 1), 1)
      next?.()
      return next !== undefined
    },

    /** Nobody waits for it any more. */
    breaks: () => void (underWay = []),

    heals() {
      fate = 'all is well'
      delay = ''
    },
  }
}
