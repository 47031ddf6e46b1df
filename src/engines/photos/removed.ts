import { shallowRef } from 'vue'
import type { Removal } from '@/common/photos'
import { toast } from '@/platform/dialogs'

/** So many ms a deleted photo can come back: long enough to see what a wet finger has done. */
const LASTS = 5000

interface Removed<T> {
  photo: T
  /** Its place among the others. */
  at: number
  undo(): Promise<void>
}

/** A photo, or the place of one that can still come back. */
export interface ShownPhoto<T> {
  photo: T
  undo?(): void
}

/** Photos that were just taken away. They keep their places for some seconds, in which the user can have them back. */
export function removedPhotos<T>(putBack: (photo: T, at: number) => void) {
  const removed = shallowRef<readonly Removed<T>[]>([])

  function add(photo: T, at: number, { undo, end }: Removal): void {
    const leave = () => (removed.value = removed.value.filter((each) => each !== entry))
    const timer = setTimeout(() => {
      leave()
      // If the file can't be deleted, it only costs room.
      end().catch(() => {})
    }, LASTS)
    let isComingBack = false
    const entry = {
      photo,
      at,
      async undo() {
        if (isComingBack) return
        isComingBack = true
        clearTimeout(timer)
        const isBack = await undo().then(
          () => true,
          () => false,
        )
        leave()
        if (isBack) putBack(photo, at)
        else toast('图片恢复失败')
      },
    }
    removed.value = [...removed.value, entry]
  }

  /** All that is to be seen, in its order: what was taken away offers to come back. */
  function among(photos: readonly T[]): ShownPhoto<T>[] {
    const tiles: ShownPhoto<T>[] = photos.map((photo) => ({ photo }))
    for (const { photo, at, undo } of [...removed.value].reverse())
      tiles.splice(at, 0, { photo, undo })
    return tiles
  }

  return { add, among, forget: () => (removed.value = []) }
}
