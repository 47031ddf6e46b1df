import { counted } from './atRest'

/** Opens a picture as it is meant to be seen: upright, whatever way the phone was held. */
export const openImage = (image: Blob): Promise<ImageBitmap> => counted(createImageBitmap(image))

/** Draws a picture and gives it as a JPEG file. */
export async function drawImage(options: {
  width: number
  height: number
  quality?: number
  draw(context: CanvasRenderingContext2D): void | Promise<void>
}): Promise<Blob> {
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(options.width)
  canvas.height = Math.round(options.height)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('No room to draw the picture')
  await options.draw(context)
  const picture = await counted(
    new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', options.quality ?? 0.9)),
  )
  // Phones keep a canvas's memory until it is collected; a day of photos would fill it.
  canvas.width = canvas.height = 0
  if (!picture) throw new Error('The picture could not be drawn')
  return picture
}

/** The picture as a JPEG whose sides are at most `longest` pixels. */
export async function shrinkImage(
  image: Blob,
  { longest, quality }: { longest: number; quality: number },
): Promise<Blob> {
  const opened = await openImage(image)
  const scale = Math.min(1, longest / Math.max(opened.width, opened.height))
  const [width, height] = [opened.width * scale, opened.height * scale]
  try {
    return await drawImage({
      width,
      height,
      quality,
      draw: (context) => context.drawImage(opened, 0, 0, width, height),
    })
  } finally {
    opened.close()
  }
}
