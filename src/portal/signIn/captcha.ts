import { thisArea } from '@/config/thisArea'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf } from '@/http/mis'

export interface Captcha {
  id: string
  /** The picture as a data URL. */
  picture: string
}

const base = `${thisArea.unifyPlatUrl}user-api/api/v1/verify-code/`

export async function newCaptcha(): Promise<Captcha> {
  const id = String(await bodyOf(httpUtil.post(base, {}, 'json', {}, '2')))
  const url = `${base}image/${encodeURIComponent(id)}`
  const bytes = { responseType: 'arraybuffer' } as const
  const picture = await bodyOf(httpUtil.get<ArrayBuffer>(url, {}, bytes, '2'))
  return { id, picture: `data:image/png;base64,${base64(picture)}` }
}

export async function isCaptchaRight(id: string, verifyCode: string): Promise<boolean> {
  return (await bodyOf(httpUtil.get(`${base}verification`, { id, verifyCode }, {}, '2'))) === true
}

function base64(bytes: ArrayBuffer): string {
  return btoa(Array.from(new Uint8Array(bytes), (byte) => String.fromCharCode(byte)).join(''))
}
