/*
 * Signs users in to the platform. A captcha id is handed out and remembered in the world, and both
 * the picture and the check look it up there. Login matches tenant, name and password and answers
 * with a token; the route for the user's own record asks for a token in turn.
 */
import { randomUUID } from 'node:crypto'
import { Router } from 'express'
import type { PlatformLogin } from '../../src/features/portal/signIn/platformSteps'
import { platformRecord } from '../staff'
import { platform, Refusal } from '../strict'
import type { World } from '../world'
import { captchaCode, captchaPicture } from './captcha'

const tenants = ['halvenor', '318200']

/** The platform's doors: captcha, login, the signed-in user's record, the device number. */
const router = Router()
export default router

/**
 * The captcha routes share this set through the world. It has to be the same set on every call,
 * because an id added by one request is looked up by later ones.
 */
const captchas = (world: World) => world.part('captchas', () => new Set<string>())

router.post(
  '/api/user-api/api/v1/verify-code/',
  platform(
    ({ world }) => {
      const id = randomUUID()
      captchas(world).add(id)
      return id
    },
    { encoding: 'json', access: 'anyone', fields: {} },
  ),
)
router.get('/api/user-api/api/v1/verify-code/image/:id', (request, response) => {
  // This route isn't wrapped in platform(), so it takes the world from app.locals, where
  // createDemo puts it, and answers an unknown id with a bare 404.
  if (!captchas(request.app.locals.world).has(request.params.id))
    return void response.sendStatus(404)
  response.type('png').send(captchaPicture())
})
// An unknown id or a wrong code gives false as the result, not a refusal.
router.get(
  '/api/user-api/api/v1/verify-code/verification',
  platform(({ world, body }) => captchas(world).has(body.id) && body.verifyCode === captchaCode, {
    encoding: 'query',
    access: 'anyone',
    fields: { id: 'filled', verifyCode: 'text' },
  }),
)

router.post(
  '/api/auth-api/api/v1/uaa/mobile/auth/qtv/username',
  platform(
    ({ world, body }): PlatformLogin => {
      if (!tenants.includes(body.tenantCode)) throw new Refusal('租户不存在')
      const user = world.whoIs(body.username, body.password)
      if (!user) throw new Refusal('用户名或密码错误')
      // Comes after the match, so an unknown name or a wrong password gets the message above
      // instead of this one.
      if (user.locked) throw new Refusal('该帐户已被锁定，请联系管理员')
      return { token: world.signIn(user), deviceId: body.deviceId }
    },
    {
      encoding: 'json',
      access: 'anyone',
      fields: {
        password: 'text',
        tenantCode: 'filled',
        username: 'text',
        deviceId: 'filled',
        deviceCode: 'text',
      },
    },
  ),
)
router.get(
  '/api/user-api/api/v1/users/login-user',
  platform(({ user }) => platformRecord(user), {
    encoding: 'query',
    access: 'token',
    fields: {},
  }),
)
router.post(
  '/api/user-api/api/v1/users/resetDeviceId',
  platform(
    ({ world, body }) => {
      if (!world.staff.some((one) => one.account === body.username)) throw new Refusal('用户不存在')
      return {}
    },
    {
      encoding: 'json',
      access: 'anyone',
      fields: {
        password: 'text',
        tenantCode: 'filled',
        username: 'filled',
        deviceId: 'filled',
      },
    },
  ),
)
