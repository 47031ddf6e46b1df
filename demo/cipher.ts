import { createCipheriv, createDecipheriv } from 'node:crypto'
import type { Shape } from './fields'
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

/** The plain body, and the key that it came under when the edition encrypts. A wrong key throws. */
export function openBody(body: unknown, world: World): { body: unknown; key?: string } {
  const key = isSealed(body) ? world.classicSessions.get(String(body.userNo)) : undefined
  return key ? { body: JSON.parse(decrypt((body as Sealed).encryptionData, key)), key } : { body }
}

/** Encrypting editions add the sender and the time to every record; no endpoint reads them. */
export function unsigned(body: unknown, fields: Shape): unknown {
  if (typeof body !== 'object' || body === null || !('userNo' in body && 'timestamp' in body))
    return body
  const added = ['timestamp', 'userNo'].filter((name) => !(name in fields))
  return Object.fromEntries(Object.entries(body).filter(([name]) => !added.includes(name)))
}

/** An encrypting edition gets the `data` of its replies as cipher text. */
export function sealReply(reply: unknown, key: string | undefined): unknown {
  if (!key || typeof reply !== 'object' || reply === null || !('data' in reply)) return reply
  if (reply.data === undefined) return reply
  return { ...reply, data: encrypt(JSON.stringify(reply.data), key) }
}
