import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { Page } from '@playwright/test'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'

/** Gives the page a camera that sees what `showCode` holds before it. Comes before the page is opened. */
export const fakeCamera = (page: Page) =>
  page.addInitScript(() => {
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { id: 'camera', width: 720, height: 1280 })
    const paint = canvas.getContext('2d')!
    const clear = () => {
      paint.fillStyle = '#8a8f8a'
      paint.fillRect(0, 0, canvas.width, canvas.height)
    }
    clear()
    // A stream sends a picture only when something has been painted.
    setInterval(() => paint.fillRect(0, 0, 1, 1), 200)
    navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(5)
    Object.assign(window, {
      async holdBeforeCamera(picture: string) {
        const image = new Image()
        image.src = picture
        await image.decode()
        const width = 440
        const height = (width * image.height) / image.width
        clear()
        paint.imageSmoothingEnabled = false
        paint.drawImage(image, 140, 640 - height / 2, width, height)
      },
    })
  })

/** Holds a printed code before the camera, until the next one. */
export async function showCode(page: Page, text: string, format: 'QRCode' | 'PDF417' = 'QRCode') {
  const file = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
  const wasmBinary = new Uint8Array(await readFile(file)).buffer
  prepareZXingModule({ overrides: { wasmBinary } })
  const { image, error } = await writeBarcode(text, { format, scale: 4 })
  if (!image) throw new Error(error)
  const picture = Buffer.from(await image.arrayBuffer()).toString('base64')
  await page.evaluate(
    (picture) =>
      (window as unknown as { holdBeforeCamera(picture: string): Promise<void> }).holdBeforeCamera(
        `data:image/png;base64,${picture}`,
      ),
    picture,
  )
}
