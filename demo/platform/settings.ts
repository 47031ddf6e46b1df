import { Router } from 'express'
import type { PlatformSetting, SettingValue } from '../../src/api/unifyPlatApi'
import type { AppUpdateInfo } from '../../src/features/portal/upgrade/appUpdateInfo'
import { GatewayRefusal, platform } from '../strict'
import { outsideAddress } from '../outside'

/** All values are texts, some of them JSON. */
const values = (outside: string): Record<PlatformSetting, string> => ({
  UniAppInfo: JSON.stringify({
    version: '2.0.7',
    url: `${outside}velmora.apk`,
    systemName: 'Halvenor水务',
  } satisfies AppUpdateInfo & { url: string }),
  MESSAGE_APP_PATH: JSON.stringify([{ app: 'outside', url: outside }]),
  PWD_LEVEL: '2',
})

/** The platform's settings and the change of the user's own password. */
const router = Router()
export default router

router.get(
  '/api-user/sys/config/:key',
  platform(
    ({ request }): SettingValue => ({
      value: values(outsideAddress(request))[request.params.key as PlatformSetting] ?? '',
    }),
    { encoding: 'query', access: 'token', fields: {} },
  ),
)
router.put(
  '/api-user/users/mobile/new-password',
  platform(
    ({ body, user }) => {
      // A refusal with the code 400 would end the login.
      if (body.oldPassword !== user.password) throw new GatewayRefusal(500, '原密码不正确')
      user.password = body.newPassword
      return {}
    },
    { encoding: 'json', fields: { oldPassword: 'text', newPassword: 'filled' } },
  ),
)
