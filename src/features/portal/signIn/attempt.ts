import type { LoginPayload } from '@/store/user'

export interface Credentials {
  account: string
  password: string
  /** The code by which a server may bind an account to a phone. */
  uuid: string
}

/** One sign-in on its way: what the steps have learnt so far. */
export interface Attempt extends Credentials {
  /** Asks the user; no ends the sign-in without a further word. */
  ask(question: string): Promise<boolean>
  token?: string
  /** Who signs in, as the platform's record has him. */
  record?: Pick<LoginPayload, 'username' | 'ltdno'>
  /** The same as the business server names him: his number goes into every later request. */
  reader?: LoginPayload
  /** The business server didn't name him, and is to be asked again. */
  unnamed?: boolean
  /** Why the business server didn't name him, in its own words. */
  refusal?: string
  /** The phone holds work of somebody else, and the user agreed to lose it. */
  replacesOther?: boolean
}

export type SignInStep = (attempt: Attempt) => Promise<void> | void

/** A server or a check says no; the message is for the user. */
export class SignInRefused extends Error {}

/** The user answered a question with no. */
export class SignInDeclined extends Error {}

export const NOBODY = '用户不存在或帐户被锁'
