import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import readerUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { openImage } from '../image'

// The reader comes with the app, so that codes can be read without a network.
prepareZXingModule({ overrides: { locateFile: () => readerUrl } })

/** A code fills enough of a picture of this size, and larger ones take long to search. */
const LARGEST = 1280

/** The first code in the picture. */
export async function readCode(source: HTMLVideoElement | Blob): Promise<string | undefined> {
  const picture = source instanceof Blob ? await openImage(source) : source
  const [width, height] =
    'videoWidth' in picture
      ? [picture.videoWidth, picture.videoHeight]
      : [picture.width, picture.height]
  if (!width || !height) return undefined
  const scale = Math.min(1, LARGEST / Math.max(width, height))
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale))
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  if ('close' in picture) picture.close()
  const pixels = context.getImageData(0, 0, canvas.width, canvas.height)
  const [code] = await readBarcodes(pixels, { maxNumberOfSymbols: 1 })
  return code?.text || undefined
}
