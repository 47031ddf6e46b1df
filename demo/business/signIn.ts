/*
 * Signs staff in by password, plain or sealed, or by a code sent to their phone. The password ways
 * meet in whoSignsIn, which refuses unknown and locked users before a session exists; the phone
 * ways find the user by mobile number. Except for unifyPlatLogin, which uses world.signIn,
 * sessions come from openSession. It keeps one key for each user in the world, and sealed login
 * hands that key out for the packets that follow.
 */
import { randomBytes } from 'node:crypto'
import { Router } from 'express'
import type { ForwardedLogin } from '../../src/features/portal/signIn/businessSteps'
import type { LoginReply } from '../../src/features/portal/signIn/classicSteps'
import { decrypt, encrypt, loginKey } from '../cipher'
import { platformRecord, type Staff } from '../staff'
import { mis, Refusal, tokenOf, type Call } from '../strict'
import type { World } from '../world'

interface LoginRequest {
  loginName: string
  pwd: string
}

const loginFields = {
  clientid: 'text',
  loginName: 'text',
  pwd: 'text',
  uuid: 'text',
  timestamp: 'number',
} as const

const smsCode = '8888'

/** Signing in at the business server itself. */
const router = Router()
export default router

const plainLogin = mis<LoginRequest>(
  ({ world, body, request }) => {
    const user = whoSignsIn(world, body)
    // openSession replaces the user's key, so a request that already has a token leaves the
    // session alone.
    if (!tokenOf(request)) openSession(world, user)
    return loginReply(user)
  },
  { encoding: 'json', access: 'anyone', fields: loginFields },
)
const sealedLogin = mis(
  ({ world, body }) => {
    const user = whoSignsIn(world, loginRequestIn(body.encryptionData))
    // The session key travels inside the reply, which is itself sealed with loginKey, the one key
    // both sides hold before signing in.
    const reply: LoginReply = { ...loginReply(user), cipher: openSession(world, user) }
    return inLines(encrypt(JSON.stringify(reply), loginKey))
  },
  { encoding: 'json', access: 'anyone', fields: { encryptionData: 'filled', uuid: 'text' } },
)
router.post('/userInfo/login', (request, response, next) => {
  // Each handler checks its own fields, so the choice must fall before either runs. The empty
  // object stands in for a missing body, on which `in` would throw.
  const login = 'encryptionData' in (request.body ?? {}) ? sealedLogin : plainLogin
  return login(request, response, next)
})

router.post(
  '/userInfo/unifyPlatLogin',
  mis(
    ({ world, body }): ForwardedLogin => {
      const user = whoSignsIn(world, { loginName: body.username, pwd: body.password })
      // The token comes from world.signIn; no key for encrypted packets is made here.
      return { username: user.account, userId: user.platformId, token: world.signIn(user) }
    },
    {
      encoding: 'json',
      access: 'anyone',
      fields: { password: 'text', tenantCode: 'text', username: 'text' },
    },
  ),
)
router.get(
  '/userInfo/loginUser',
  mis(({ user }) => platformRecord(user), { encoding: 'query', access: 'token', fields: {} }),
)

const smsFields = { mobile: 'filled', codeRandom: 'text' } as const
router.post(
  '/userInfo/smsCodeSend',
  mis((call) => void ownerOf(call), { encoding: 'json', access: 'anyone', fields: smsFields }),
)
router.post(
  '/userInfo/smsCodeLogin',
  mis(
    (call) => {
      // Tested before the number is looked up, so a wrong code gets the same answer for known and
      // unknown phones.
      if (call.body.codeRandom !== smsCode) throw new Refusal('验证码错误')
      const user = ownerOf(call)
      openSession(call.world, user)
      return loginReply(user)
    },
    { encoding: 'json', access: 'anyone', fields: smsFields },
  ),
)

/**
 * Being locked is reported only for a user whom whoIs has found by name and password.
 */
function whoSignsIn(world: World, { loginName, pwd }: LoginRequest): Staff {
  const user = world.whoIs(loginName, pwd)
  if (!user) throw new Refusal('用户名或密码错误')
  if (user.locked) throw new Refusal('用户不存在或帐户被锁')
  return user
}

function ownerOf({ world, body }: Call): Staff {
  const user = world.staff.find((one) => one.mobile === body.mobile)
  if (!user) throw new Refusal('手机号码未登记')
  return user
}

/** Signs in without a token; the key is for the packets of encrypting editions. */
export function openSession(world: World, user: Staff): string {
  // Eight bytes give 16 hex characters, the key length that AES-128 needs when the text itself
  // serves as the key.
  const key = randomBytes(8).toString('hex')
  world.classicSessions.delete(user.userno) // the last one of the map is the last to sign in
  world.classicSessions.set(user.userno, key)
  return key
}

function loginRequestIn(sealed: string): LoginRequest {
  // Covers both steps: a text that can't be decrypted and one that isn't JSON end in the same
  // Refusal.
  try {
    return JSON.parse(decrypt(sealed, loginKey)) as LoginRequest
  } catch {
    throw new Refusal('解密失败')
  }
}

/** The server breaks long cipher texts into lines and marks the breaks. */
function inLines(text: string): string {
  // The mark is written out as a backslash and u21b5, not as the arrow itself. A text of 100
  // characters becomes 76, the mark, a line break and the other 24.
  return text.replace(/.{76}/g, '$&\\u21b5\r\n')
}

function loginReply({ userno, name, ltdno, deptno }: Staff): LoginReply {
  return { userno, username: name, ltdno, deptno }
}
