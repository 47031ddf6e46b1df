import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { portalEdition } from '../edition'
import { settings } from '@/config/settings'
import { thisArea } from '@/config/thisArea'
import { businessBase } from '@/http/address'
import { RequestFailed } from '@/http/failure'
import { httpUtil, MIS_BASE } from '@/http/httpUtil'
import { isOk, type MisReply } from '@/http/mis'
import { send } from '@/platform/http'
import { storage } from '@/platform/storage'
import type { LoginPayload } from '@/store/user'
import { NOBODY, SignInDeclined, SignInRefused, type Attempt, type Credentials } from './attempt'
import { loginRequest, postLogin } from './businessSteps'
import { pushId } from './pushId'

interface LoginReply extends LoginPayload {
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
  await askAboutBills(attempt)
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

/** Workflow bills handled offline, with the rows of each table that no server has yet. */
const offlineBills = {
  tb_sys_data: `finished = 1 or uparams <> ''`,
  tb_data_list: 'finished = 1 and isupload is not 1',
  pht_record_billno: `isupload is not '1'`,
}

async function askAboutBills(attempt: Attempt): Promise<void> {
  if (storage.get('histryUserno') === attempt.reader?.userno) return
  attempt.replacesOther = true
  for (const [table, unsent] of Object.entries(offlineBills)) {
    const rows = await rowsOf(`select 1 from ${table} where ${unsent} limit 1`)
    if (!rows.length) continue
    const agreed = await attempt.ask('切换工号，会删除上个工号未上传的单据和照片,是否切换?')
    if (!agreed) throw new SignInDeclined()
    return
  }
}

/** The tables exist only on phones that have worked with offline bills. */
const rowsOf = (sql: string) => selectSql(sql).catch(() => [])

export async function dropOtherBills(attempt: Attempt): Promise<void> {
  if (!attempt.replacesOther) return
  for (const table of Object.keys(offlineBills)) {
    await together([{ sql: `delete from ${table}` }]).catch(() => undefined)
  }
}
