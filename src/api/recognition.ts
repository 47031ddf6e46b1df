import { settings } from '@/config/settings'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf } from '@/http/mis'
import { uploadFiles } from '@/http/upload'
import { absoluteUrl } from '@/platform/http'

/** The outside service that reads a meter off its photo. */
const { url, username, password, scanTenantCode } = settings.recognition
const base = absoluteUrl(url)

/** A token, or a `status` of "400", "401" or "404" with a `message`. */
export interface RecognitionLogin {
  token?: string
  status?: string
  message?: string
}

/** What stands on a photographed meter and how sure that is, or a `message` why it can't be told. */
export interface ScannedMeter {
  waterNum?: string | number
  waterProb?: string | number
  message?: string
}

export const recognitionLogin = () =>
  bodyOf(
    httpUtil.post<RecognitionLogin>(
      `${base}auth/appLogin`,
      { username, password },
      'json',
      { once: false },
      1,
    ),
  )

/** Status 401 comes with a `message`. Never rejects. */
export const scanWaterMeter = (file: Blob, filename: string, token: string) =>
  uploadFiles<ScannedMeter | undefined>(
    `${base}api/scan/waterMeter`,
    [{ name: 'fileList', file, filename }],
    {},
    { header: { tenantCode: scanTenantCode, Authorization: token } },
  )
