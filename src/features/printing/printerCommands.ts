import { gbk } from './gbk'

/** ESC/POS, the language of receipt printers: a command's bytes, then what it applies to. */
export type Bytes = Uint8Array<ArrayBuffer>
const bytes = (...values: number[]): Bytes => Uint8Array.from(values)

const ESC = 27
const GS = 29

/** The printer forgets what it was told before, also the rest of a notice that broke off. */
export const initPrinter = (): Bytes => bytes(ESC, 64)

export const lowercaseWrite = (text: string): Bytes => bytes(ESC, 33, 0, ...gbk(text))

/** Double width and height. */
export const uppercaseWrite = (text: string): Bytes => bytes(ESC, 33, 16, GS, 33, 17, ...gbk(text))

/** In the size that was set last. */
export const plainWrite = (text: string): Bytes => bytes(0, ...gbk(text))

/** A QR code, centred; the lines after it stay centred, too. `size` is that of one module, in dots. */
export function lowercaseWritePIC(data: string, size: number): Bytes {
  const code = (...values: number[]) =>
    [GS, 40, 107, values.length & 0xff, values.length >> 8].concat(values)
  return bytes(
    ...[ESC, 97, 1],
    ...code(49, 67, size),
    ...code(49, 69, 80), // no level of the standard: the printer keeps its own
    ...code(49, 80, 48, ...new TextEncoder().encode(data)),
    ...code(49, 81, 48),
  )
}
