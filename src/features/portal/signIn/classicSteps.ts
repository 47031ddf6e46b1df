import { atMost } from '@/common/atMost'
import { together } from '@/common/sqllite_utils/sqlutil'
import { portalEdition } from '../edition'
import { settings } from '@/config/settings'
import { thisArea } from '@/config/thisArea'
import { businessBase } from '@/http/serverAddress'
import { RequestFailed } from '@/http/failure'
import { httpUtil, MIS_BASE } from '@/http/httpUtil'
import { isOk, type MisReply } from '@/http/mis'
import { send } from '@/platform/http'
import { storage } from '@/platform/storage'
import type { LoginPayload } from '@/store/user'
import { NOBODY, SignInRefused, type Attempt, type Credentials } from './attempt'
import { loginRequest, postLogin } from './businessSteps'
import { pushId } from './pushId'

export interface LoginReply extends LoginPayload {
  /** The key of an encrypting edition's later requests. */
  cipher?: string
}

function askClassically(user: Credentials): Promise<MisReply<LoginReply>> {
  const request = loginRequest(user, portalEdition.pushIdInLogin ? pushId() : '')
  return thisArea.encryptino ? postSealed(request) : postLogin(request)
}

export async function logInClassically(attempt: Attempt): Promise<void> {
  const reply = await askClassically(attempt)
  if (!isOk(reply) || !reply.data) throw new SignInRefused(reply.msg || NOBODY)
  attempt.reader = reply.data
  if (thisArea.encryptino) storage.set('cipher', reply.data.cipher)
}

/** Tells the server the phone's new push id. */
export async function logInAgain(user: Credentials): Promise<void> {
  if (!portalEdition.pushIdInLogin) return
  const { data } = await askClassically(user)
  if (data?.cipher) storage.set('cipher', data.cipher)
}

/** The login has a key of its own: the one for later requests comes with the reply. */
async function postSealed(request: { uuid: string }): Promise<MisReply<LoginReply>> {
  const answer = await send({
    url: `${businessBase()}${MIS_BASE}userInfo/login`,
    method: 'POST',
    header: { 'Content-Type': 'application/json;charset=UTF-8' },
    body: JSON.stringify({
      encryptionData: httpUtil.encrypt(JSON.stringify(request), settings.loginKey),
      uuid: request.uuid,
    }),
  })
  if (answer.statusCode !== 200) throw new RequestFailed(answer)
  const reply = answer.data as MisReply<string>
  if (!isOk(reply)) return { code: reply.code, msg: reply.msg }
  const sealed = String(reply.data).replace(/\s|\\u21b5/g, '')
  return { ...reply, data: JSON.parse(httpUtil.decrypt(sealed, settings.loginKey)) as LoginReply }
}

/** Bills with unsent work: they stay on the phone until their owner signs in again. */
// eslint-disable-next-line velmora/whose-bills -- those of all users stay
const unsentBills = `select billno from tb_sys_data where finished = 1 or uparams <> ''
  union select billno from tb_data_list where finished = 1 and isupload is not 1
  union select billno from pht_record_billno where isupload is not '1'`

/** If somebody else signs in than last time, deletes the bills on the phone that have no unsent work. */
export async function dropOtherBills({ reader }: Attempt): Promise<void> {
  if (storage.get('histryUserno') === reader?.userno) return
  const others = `coalesce(billno, '') not in (select coalesce(billno, '') from (${unsentBills}))`
  // The tables exist only on phones that have worked with offline bills.
  const gone = together(
    ['tb_data_list', 'pht_record_billno', 'tb_sys_data'].map((table) => ({
      sql: `delete from ${table} where ${others}`,
    })),
  ).catch(() => undefined)
  await atMost(3000, gone) // if the database opens later than that, this still comes before any page's statement
}
