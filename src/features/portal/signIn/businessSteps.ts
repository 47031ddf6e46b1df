import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { RequestFailed } from '@/http/failure'
import { httpUtil, MIS_BASE, URL_BASE } from '@/http/httpUtil'
import { bodyOf, isOk, postMis, type MisReply } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { LoginPayload } from '@/store/user'
import { NOBODY, SignInDeclined, SignInRefused, type Attempt } from './attempt'

export const loginRequest = ({ account, password, uuid }: Attempt, clientid: string) => ({
  clientid,
  loginName: account,
  pwd: password,
  uuid,
  timestamp: Date.now(),
})

/**
 * The business server's numbers are the reader's own and go into every later request. A server that
 * doesn't answer keeps nobody out: the platform's record stands in.
 */
export async function logInAtBusiness(attempt: Attempt): Promise<void> {
  const reply = await postMis<LoginPayload>(
    'userInfo/login',
    loginRequest(attempt, storedText('cid')),
  ).catch((error: unknown) => {
    if (error instanceof RequestFailed) return {} as MisReply<LoginPayload>
    throw error
  })
  if (!isOk(reply) || !reply.data) return
  const { userno, username, ltdno, deptno } = reply.data
  attempt.user = {
    userno: text(userno) || attempt.user!.userno,
    username: attempt.user?.username || username,
    ltdno: text(ltdno) || attempt.user?.ltdno,
    deptno,
  }
}

/** The road of editions whose business server stands in front of the platform. */
export async function logInThroughBusiness(attempt: Attempt): Promise<void> {
  const request = {
    password: attempt.password,
    tenantCode: thisArea.tenantCode,
    username: attempt.account,
  }
  const url = `${URL_BASE}${MIS_BASE}userInfo/unifyPlatLogin`
  type Known = { username: string; userId: string; token: string }
  const reply = await bodyOf(httpUtil.post<MisReply<Known>>(url, request, 'json', {}, '2'))
  if (!isOk(reply) || reply.data?.username !== attempt.account) throw new SignInRefused(NOBODY)
  attempt.token = reply.data.token
  await askAboutTasks(attempt, text(reply.data.userId))
}

async function askAboutTasks(attempt: Attempt, userId: string): Promise<void> {
  const others = await selectSql(
    `select 1 from tb_task where copyUser not in (?, '', 'undefined', 'null') limit 1`,
    undefined,
    [userId],
  )
  if (!others.length) return
  const agreed = await attempt.ask('切换工号，会删除上个工号的抄表数据,是否切换?')
  if (!agreed) throw new SignInDeclined()
  attempt.replacesOther = true
}

export async function dropOtherTasks(attempt: Attempt): Promise<void> {
  if (attempt.replacesOther) await together([{ sql: 'delete from tb_task' }])
}
