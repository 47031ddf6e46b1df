import { NETWORK_TIMEOUT } from '@/config/timeout'
import { send } from '@/platform/http'
import type { PlatformError, Reply } from './client'
import { isRunOut } from './httpUtil'
import { loginRefused, loginToSend } from './loginState'

export interface UploadedFile {
  /** The part's name in the form. */
  name: string
  file: Blob
  filename: string
}

/** Sends files as a form to a whole address. Never rejects: whether the server took them is the caller's to judge. */
export async function uploadFiles<T = unknown>(
  url: string,
  files: UploadedFile[],
  fields: Record<string, string>,
  options: { header?: Record<string, string>; onProgress?(share: number): void } = {},
): Promise<Reply<T>> {
  const body = new FormData()
  for (const [name, value] of Object.entries(fields)) body.append(name, value)
  for (const { name, file, filename } of files) body.append(name, file, filename)
  const { header = {}, onProgress } = options
  const config = { url, method: 'POST' }
  const login = loginToSend()
  const answer = await send({ ...config, header, onProgress, body, timeout: NETWORK_TIMEOUT })
  if (answer.statusCode !== 200 && isRunOut((answer.data ?? {}) as PlatformError)) {
    loginRefused(login, url)
  }
  return { ...answer, config } as Reply<T>
}
