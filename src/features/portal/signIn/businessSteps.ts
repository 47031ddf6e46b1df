import { atMost } from '@/common/atMost'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { UNSENT } from '@/common/tasks'
import { isUnanswered } from '@/http/attempt'
import { isWordless, Refused, type RequestFailed } from '@/http/failure'
import { httpUtil, MIS_BASE, URL_BASE } from '@/http/httpUtil'
import { bodyOf, isOk, type MisReply } from '@/http/mis'
import type { LoginPayload } from '@/store/user'
import { NOBODY, SignInDeclined, SignInRefused, type Attempt, type Credentials } from './attempt'
import { knownReader } from './knownReaders'
import { pushId } from './pushId'

export const loginRequest = ({ account, password, uuid }: Credentials, clientid: string) => ({
  clientid,
  loginName: account,
  pwd: password,
  uuid,
  timestamp: Date.now(),
})

/** Like `postMis`, but for a user who has no staff number yet. Without an answer he would work on without one. */
export const postLogin = <T>(request: object): Promise<MisReply<T>> =>
  bodyOf(httpUtil.post(`${MIS_BASE}userInfo/login`, request, 'json', { once: false }))

interface Naming {
  /** The reader as the business server names him. */
  reader?: LoginPayload
  /** Why it doesn't, in its own words. Without any it was silent. */
  refusal?: string
}

export async function askBusiness(user: Credentials): Promise<Naming> {
  const request = loginRequest(user, pushId())
  try {
    const reply = await postLogin<LoginPayload>(request)
    if (!isOk(reply)) throw new Refused({ data: reply })
    return text(reply.data?.userno) ? { reader: reply.data } : {}
  } catch (error) {
    const isSilent = isUnanswered(error) || isWordless(error)
    return isSilent ? {} : { refusal: (error as RequestFailed).message }
  }
}

const PATIENCE = 10_000

/** Asks the business server for the user's staff number. If it gives none, that of last time counts. */
export async function logInAtBusiness(attempt: Attempt): Promise<void> {
  const { reader, refusal } = (await atMost(PATIENCE, askBusiness(attempt))) ?? {}
  attempt.unnamed = !reader
  attempt.refusal = refusal
  attempt.reader = reader ?? knownReader(attempt.account)
}

/** What a business server that stands in front of the platform tells of a login. */
export interface ForwardedLogin {
  username: string
  userId: string
  token: string
}

/** The road of editions whose business server stands in front of the platform. */
export async function logInThroughBusiness(attempt: Attempt): Promise<void> {
  const request = {
    password: attempt.password,
    tenantCode: thisArea.tenantCode,
    username: attempt.account,
  }
  const url = `${URL_BASE}${MIS_BASE}userInfo/unifyPlatLogin`
  const asking = httpUtil.post<MisReply<ForwardedLogin>>(url, request, 'json', { once: false }, '2')
  const reply = await bodyOf(asking)
  const { data } = reply
  if (!isOk(reply) || !data || text(data.username) !== attempt.account)
    throw new SignInRefused(NOBODY)
  attempt.token = data.token
}

/** Tasks of other readers, except those with unsent readings: these wait for their reader. */
const othersTasks = `copyUser not in (?, '', 'undefined', 'null') and not ${UNSENT}`

export async function askAboutTasks(attempt: Attempt): Promise<void> {
  if (!attempt.reader) return
  const others = await selectSql(`select 1 from tb_task where ${othersTasks} limit 1`, undefined, [
    text(attempt.reader.userno),
  ])
  if (!others.length) return
  const agreed = await attempt.ask('切换工号，会删除上个工号的抄表数据,是否切换?')
  if (!agreed) throw new SignInDeclined()
  attempt.replacesOther = true
}

export async function dropOtherTasks({ replacesOther, reader }: Attempt): Promise<void> {
  if (!replacesOther) return
  const values = [text(reader?.userno)]
  await together([{ sql: `delete from tb_task where ${othersTasks}`, values }])
}
