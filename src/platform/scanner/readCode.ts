import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import readerUrl from 'zxing-wasm/reader/zxing_reader.wasm?url'

// The reader comes with the app, so that codes can be read without a network.
prepareZXingModule({ overrides: { locateFile: () => readerUrl } })
const detector = new BarcodeDetector()

/** The first code in the picture. */
export async function readCode(picture: HTMLVideoElement | Blob): Promise<string | undefined> {
  const [code] = await detector.detect(picture)
  return code?.rawValue || undefined
}
