import { ref } from 'vue'
import { drawImage } from '../image'

/** Stays for the next photo: whoever is in one pit will soon be in another. */
export const isLit = ref(false)

/** In pixels. The phone's own camera gives more: by that the watermark tells the two apart. */
const LONGEST = 1600

/**
 * What `video` shows at this moment, turned to the left by so many quarters. For a still of its own a phone stops the
 * film and begins anew: without the lamp, sharpness and light that it had, and when the hand has moved on.
 */
export function photograph(video: HTMLVideoElement, quarters: number): Promise<Blob> {
  const { videoWidth, videoHeight } = video
  const scale = Math.min(1, LONGEST / Math.max(videoWidth, videoHeight))
  const [across, down] = [videoWidth * scale, videoHeight * scale]
  const [width, height] = quarters % 2 ? [down, across] : [across, down]
  return drawImage({
    width,
    height,
    quality: 1, // whoever keeps it makes it lighter
    draw(context) {
      context.translate(width / 2, height / 2)
      context.rotate((-quarters * Math.PI) / 2)
      context.drawImage(video, -across / 2, -down / 2, across, down)
    },
  })
}
