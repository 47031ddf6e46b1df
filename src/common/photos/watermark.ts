import { text } from '@/common/stored'
import { showTime } from '@/common/util'
import { drawImage, openImage } from '@/platform/image'

export interface PhotographedMeter {
  clientId: unknown
  meterNo: unknown
  address: unknown
  isupload: unknown
}

/** Where picture and lines stand for a photo of this size; the picture is a third as wide and high. */
export function watermarkLayout(photoWidth: number, photoHeight: number, lines = 5) {
  const scale = Math.floor((photoWidth * 100) / 1080) / 100 || 1
  const height = photoHeight / 3
  const bottom = height - 10 * scale
  // On a low picture the lines move together, and on a very wide one they are smaller.
  const font = Math.min(15 * scale, bottom / (lines + 1))
  const distance = Math.min(Math.max(30, font), (bottom - font) / lines)
  return {
    width: photoWidth / 3,
    height,
    font,
    left: 10 * scale,
    lines: Array.from({ length: lines }, (_, line) => bottom - distance * (lines - line)),
  }
}

/** The photo with account, meter, address, time and position written on it in red. */
export async function drawWatermark(
  photo: Blob,
  task: PhotographedMeter,
  place?: string,
): Promise<Blob> {
  const picture = await openImage(photo)
  const longest = Math.max(picture.width, picture.height)
  // A third of what the app's own camera gives would be too small to read.
  const larger = longest > 1600 ? 1 : Math.min(3, 4000 / longest)
  const { width, height, font, left, lines } = watermarkLayout(
    picture.width * larger,
    picture.height * larger,
  )
  const texts = [
    `户号:${text(task.clientId)}`,
    `表身号:${text(task.meterNo)}`,
    `地址:${text(task.address)}`,
    `时间:${showTime()}`,
    `GPS:${place || '无定位'}`,
  ]
  try {
    return await drawImage({
      width,
      height,
      draw(context) {
        context.drawImage(picture, 0, 0, width, height)
        context.font = `${font}px sans-serif`
        context.fillStyle = '#FF0000'
        // A long address is narrowed rather than cut.
        texts.forEach((each, line) => context.fillText(each, left, lines[line], width - 2 * left))
      },
    })
  } finally {
    picture.close()
  }
}
