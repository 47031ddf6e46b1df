import { prepareZXingModule, readBarcodes, type ReadResult } from 'zxing-wasm/reader'
import readerUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { openImage } from '../image'

// The reader comes with the app, so that codes can be read without a network.
prepareZXingModule({ overrides: { locateFile: () => readerUrl } })

/** A code fills enough of a picture of this size, and larger ones take long to search. */
const LARGEST = 1280

/** A part of a picture, in its own pixels. */
export interface PictureArea {
  left: number
  top: number
  width: number
  height: number
}

/** The texts of all codes that are wholly in the picture. */
export async function readCodes(source: CanvasImageSource, area: PictureArea): Promise<string[]> {
  const { left, top, width, height } = area
  if (!(width >= 1 && height >= 1)) return []
  const scale = Math.min(1, LARGEST / Math.max(width, height))
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale))
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.drawImage(source, left, top, width, height, 0, 0, canvas.width, canvas.height)
  return codesIn(context.getImageData(0, 0, canvas.width, canvas.height))
}

/** The first code in a photo. */
export async function readPhoto(photo: Blob): Promise<string | undefined> {
  const image = await openImage(photo)
  const [text] = await readCodes(image, {
    left: 0,
    top: 0,
    width: image.width,
    height: image.height,
  })
  image.close()
  return text
}

export async function codesIn(picture: ImageData | Blob): Promise<string[]> {
  // Few codes name their character set. Without a hint, Chinese would be taken for Japanese.
  const codes = await readBarcodes(picture, { characterSet: 'GB18030' })
  return codes.map(textOf).filter(Boolean)
}

function textOf({ text, bytes, hasECI }: ReadResult): string {
  if (hasECI) return text
  const japanese = decoded(bytes, 'shift_jis')
  // QR codes have a mode of their own for signs that Japanese shares with Chinese. Other Chinese reads as small kana there.
  const isShared = japanese !== undefined && !/[\ue000-\uf8ff\uff61-\uff9f]/.test(japanese)
  return decoded(bytes, 'utf-8') ?? (isShared ? japanese : text)
}

function decoded(bytes: Uint8Array, characterSet: string): string | undefined {
  try {
    return new TextDecoder(characterSet, { fatal: true }).decode(bytes)
  } catch {
    return undefined
  }
}
