import { createCipheriv, createDecipheriv } from 'node:crypto'
import type { Fields } from './fields'
import type { World } from './world'

/** The key of the login packet; the app's setting of the same name must hold the same text. */
export const loginKey = process.env.VITE_LOGIN_KEY || 'velmora-demo-key'

export function encrypt(text: string, key: string): string {
  const cipher = createCipheriv('aes-128-ecb', Buffer.from(key), null)
  return cipher.update(text, 'utf8', 'base64') + cipher.final('base64')
}

export function decrypt(text: string, key: string): string {
  const cipher = createDecipheriv('aes-128-ecb', Buffer.from(key), null)
  return cipher.update(text, 'base64', 'utf8') + cipher.final('utf8')
}

interface Sealed {
  encryptionData: string
  userNo: string
}

function isSealed(body: unknown): body is Sealed {
  return typeof body === 'object' && body !== null && 'encryptionData' in body && 'userNo' in body
}

/** The plain body, and the key that it came under when the edition encrypts. */
export function openBody(body: unknown, world: World, fields: Fields | [Fields]) {
  if (!isSealed(body)) return { body, key: undefined }
  const key = world.classicSessions.get(String(body.userNo))
  if (!key) return { body, key: undefined }
  const { timestamp, ...plain } = JSON.parse(decrypt(body.encryptionData, key))
  if (!('userNo' in fields)) delete plain.userNo
  return { body: typeof timestamp === 'number' ? plain : { ...plain, timestamp }, key }
}

/** An encrypting edition gets the `data` of its replies as cipher text. */
export function sealReply(reply: unknown, key: string | undefined): unknown {
  if (!key || typeof reply !== 'object' || reply === null || !('data' in reply)) return reply
  if (reply.data === undefined) return reply
  return { ...reply, data: encrypt(JSON.stringify(reply.data), key) }
}
