import { ecb } from '@noble/ciphers/aes.js'

/** AES in ECB mode with PKCS#7 filling, as Base64 text: what the servers of encrypting editions speak. */
export function encrypt(text: string, key: string): string {
  const bytes = ecb(utf8(key)).encrypt(utf8(text))
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
}

export const decrypt = (text: string, key: string): string =>
  new TextDecoder().decode(ecb(utf8(key)).decrypt(bytesOf(unbroken(text))))

/** Letters of Base64 that hold whole blocks, and take a slow phone no longer than a tap may wait. */
const SLICE = 64 * 512

/** The same for a text of any length: the screen stays alive meanwhile. */
export async function decryptInSlices(text: string, key: string): Promise<string> {
  const sealed = unbroken(text)
  const decoder = new TextDecoder()
  let opened = ''
  for (let from = 0; from < sealed.length; from += SLICE) {
    const isLast = from + SLICE >= sealed.length
    const cipher = ecb(utf8(key), { disablePadding: !isLast })
    const bytes = cipher.decrypt(bytesOf(sealed.slice(from, from + SLICE)))
    opened += decoder.decode(bytes, { stream: !isLast })
    if (!isLast) await new Promise((goOn) => setTimeout(goOn))
  }
  return opened
}

/** Whether a text can be nothing but cipher text: Base64 of whole blocks. */
export function isSealed(text: string): boolean {
  const letters = unbroken(text)
  const filling = letters.length - letters.replace(/=+$/, '').length
  const bytes = (letters.length / 4) * 3 - filling
  return bytes > 0 && bytes % 16 === 0 && /^[A-Za-z\d+/]+={0,2}$/.test(letters)
}

/** Some servers break the lines of their Base64 text and mark the breaks. */
const unbroken = (text: string) => text.replace(/\s|\\u21b5/g, '')

const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))

const utf8 = (text: string) => new TextEncoder().encode(text)
