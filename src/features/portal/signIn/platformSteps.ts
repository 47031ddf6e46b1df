import { text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf } from '@/http/mis'
import { deviceId } from '@/platform/device'
import { storage } from '@/platform/storage'
import { NOBODY, SignInRefused, type Attempt } from './attempt'
import { pushId } from './pushId'

/** The unified platform's record of a user. */
export interface LoginUserRecord {
  id: string
  username: string
  realName: string
  mobile: string
  ltdno: string
  tenantId: string
  dbSchema: string
  jobNo: string
}

export interface PlatformLogin {
  token: string
  deviceId: string
}

export async function logInAtPlatform(attempt: Attempt): Promise<void> {
  const reply = await post<PlatformLogin>('auth-api/api/v1/uaa/mobile/auth/qtv/username', {
    password: attempt.password,
    tenantCode: thisArea.tenantCode,
    username: attempt.account,
    deviceId: deviceId(),
    deviceCode: pushId(),
  })
  storage.set('deviceId', reply.deviceId)
  attempt.token = reply.token
}

/** From here on requests go out in the user's name, though nobody is signed in until all steps are done. */
export function keepToken(attempt: Attempt): void {
  storage.remove('hasLogin')
  storage.set('token', attempt.token)
}

/** The platform decides who may work: its record must carry exactly the typed account. */
export async function readUserRecord(attempt: Attempt): Promise<void> {
  const url = `${thisArea.unifyPlatUrl}user-api/api/v1/users/login-user`
  const record = await bodyOf(httpUtil.get<LoginUserRecord>(url, {}, {}, '2'))
  if (text(record.username) !== attempt.account) throw new SignInRefused(NOBODY)
  const keys = {
    userId: record.id,
    tenantId: record.tenantId,
    realName: record.realName,
    userName: record.username,
    ltdno: record.ltdno,
    tenant: record.dbSchema,
    jobNo: record.jobNo,
  }
  for (const [key, value] of Object.entries(keys)) storage.set(key, value)
  attempt.record = { username: record.realName, ltdno: record.ltdno }
}

/** Binds the account to this phone. */
export async function registerPhone(account: string): Promise<void> {
  await post('user-api/api/v1/users/resetDeviceId', {
    password: '',
    tenantCode: thisArea.tenantCode,
    username: account,
    deviceId: deviceId(),
  })
}

/** It may come twice: where the line breaks, the browser's second try lets the user in all the same. */
function post<T>(path: string, body: object): Promise<T> {
  return bodyOf(httpUtil.post<T>(thisArea.unifyPlatUrl + path, body, 'json', { once: false }, '2'))
}
