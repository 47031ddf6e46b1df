import { ref } from 'vue'
import { drawImage } from '../image'

/** Stays for the next photo: whoever is in one pit will soon be in another. */
export const isLit = ref(false)

/**
 * What `video` shows at this moment, turned to the left by so many quarters. For a still of its own a phone stops the
 * film and begins anew: without the lamp, sharpness and light that it had, and when the hand has moved on.
 */
export function photograph(video: HTMLVideoElement, quarters: number): Promise<Blob> {
  const { videoWidth, videoHeight } = video
  const [width, height] = quarters % 2 ? [videoHeight, videoWidth] : [videoWidth, videoHeight]
  return drawImage({
    width,
    height,
    quality: 0.8,
    draw(context) {
      context.translate(width / 2, height / 2)
      context.rotate((-quarters * Math.PI) / 2)
      context.drawImage(video, -videoWidth / 2, -videoHeight / 2)
    },
  })
}
