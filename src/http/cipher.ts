import { ecb } from '@noble/ciphers/aes.js'

/** AES in ECB mode with PKCS#7 filling, as Base64 text: what the servers of encrypting editions speak. */
export function encrypt(text: string, key: string): string {
  const bytes = ecb(utf8(key)).encrypt(utf8(text))
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
}

export function decrypt(text: string, key: string): string {
  // Some servers break the lines of their Base64 text and mark the breaks.
  const clean = text.replace(/\s|\\u21b5/g, '')
  const bytes = Uint8Array.from(atob(clean), (letter) => letter.charCodeAt(0))
  return new TextDecoder().decode(ecb(utf8(key)).decrypt(bytes))
}

const utf8 = (text: string) => new TextEncoder().encode(text)
