import { thisArea } from '@/config/thisArea'
import type { RequestOptions } from '@/http/client'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf } from '@/http/mis'
import { storedText } from '@/platform/storage'

export interface Captcha {
  id: string
  /** The picture as a data URL. */
  picture: string
}

const base = `${thisArea.unifyPlatUrl}user-api/api/v1/verify-code/`

export async function newCaptcha(): Promise<Captcha> {
  const header = { 'Content-Type': 'application/json;charset=UTF-8' }
  const id = String(await ask({ url: base, method: 'POST', header, once: false }))
  const url = `${base}image/${encodeURIComponent(id)}`
  const picture = await ask<ArrayBuffer>({ url, responseType: 'arraybuffer' })
  return { id, picture: `data:image/png;base64,${base64(picture)}` }
}

export async function isCaptchaRight(id: string, verifyCode: string): Promise<boolean> {
  return (await ask({ url: `${base}verification`, data: { id, verifyCode } })) === true
}

/** Never encrypted: an edition that encrypts gets its key only with the login. */
function ask<T>(options: RequestOptions): Promise<T> {
  const header = { Authorization: `Bearer ${storedText('token')}` }
  return bodyOf(httpUtil.request<T>({ header, ...options }, '2'))
}

function base64(bytes: ArrayBuffer): string {
  return btoa(Array.from(new Uint8Array(bytes), (byte) => String.fromCharCode(byte)).join(''))
}
