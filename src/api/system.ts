import { settings } from '@/config/settings'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf, postMis } from '@/http/mis'
import { absoluteUrl } from '@/platform/http'
import { settingOf } from './unifyPlatApi'

/** The size of a newer app package. */
export const getUniAppVersion = (appid: string, version: string) =>
  postMis<number | string>('system/getUniAppVersion', { appid, version })

/** The agreement with the user. */
export const readAgreement = () => postMis<string>('system/readTxtFile', { type: '3' })

/** What the platform's gateway tells about the newest version, as JSON text. */
export const getNewestVersion = async () => {
  const path = 'qtv-mobile/api/user-api/api/v1/sys/config/UniAppInfo'
  const url = absoluteUrl(settings.gatewayUrl) + path
  return settingOf(await bodyOf(httpUtil.get(url, {}, {}, 1)))
}
