import { randomUUID } from 'node:crypto'
import { staff, type Staff } from './staff'

/** A request that a server took, as `GET /demo/received` tells it. */
export interface Received {
  /** The path below the server's base: "copy/uploadCopyData". */
  endpoint: string
  at: string
  body: unknown
  files: { part: string; name: string; size: number; sha1: string }[]
}

/** What happens to one of the next requests of an endpoint. */
export interface Fault {
  status?: number
  code?: number
  msg?: string
  data?: unknown
  /** No reply ever comes. */
  hang?: boolean
  /** The server works at once, its reply comes so many milliseconds late. */
  delay?: number
  /** The line breaks: true before the server saw the request, "reply" after it did its work. */
  cut?: boolean | 'reply'
  /** The server does its work, but the gateway before it answers with this status. */
  gateway?: number
  /**
   * Waits for a request that names one of these: an account, a file, any number. Of a packet with several
   * records the others are taken, and the reply names those that weren't; anything else is refused as a whole.
   */
  refuse?: string[]
  /** Name the refused as `{hh}`, not plainly. */
  hh?: boolean
  /** The session of the request ends, now and for all later requests. */
  expired?: boolean
}

/** All that the stand-in servers know. One world a server process; tests begin with a fresh one. */
export class World {
  staff: Staff[] = staff()
  /** Who is signed in, by token. */
  sessions = new Map<string, Staff>()
  /** Who signed in at the business server itself, which gives no token: user number to payload key. */
  classicSessions = new Map<string, string>()
  received: Received[] = []
  faults: { endpoint: string; replies: Fault[] }[] = []
  /** The numbers of requests that pass only once. */
  passed = new Set<unknown>()
  private parts = new Map<string, unknown>()

  /** The state of one server family, made when it is first asked for and gone after a reset. */
  part<T>(name: string, make: () => T): T {
    if (!this.parts.has(name)) this.parts.set(name, make())
    return this.parts.get(name) as T
  }

  signIn(user: Staff): string {
    const token = randomUUID()
    this.sessions.set(token, user)
    return token
  }

  /** The signed-in person by account and password; undefined when either is wrong. */
  whoIs(account: unknown, password: unknown): Staff | undefined {
    return this.staff.find((one) => one.account === account && one.password === password)
  }

  reset(): void {
    Object.assign(this, new World())
  }
}
