import { shallowRef } from 'vue'
import type { KeepPhoto } from '../../phone/phoneServices'

/** A picture that waits for the reader's word. */
export interface PhotoInQuestion {
  url: string
  keep(kept: boolean): void
}

/** Asks about a picture before it becomes a photo of the reading. `KeptPhoto` shows it. */
export function useKeptPhoto() {
  const photo = shallowRef<PhotoInQuestion>()

  const keepPhoto: KeepPhoto = (picture) =>
    new Promise((resolve) => {
      const url = URL.createObjectURL(picture)
      photo.value = {
        url,
        keep(kept) {
          photo.value = undefined
          URL.revokeObjectURL(url)
          resolve(kept)
        },
      }
    })

  return { photo, keepPhoto }
}
