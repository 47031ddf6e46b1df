import { shallowRef, watch } from 'vue'
import { deletePhotos, listPhotos, photographed, type PhotoRecord } from '@/common/photos'
import type { ReadingSession } from '../session'

/** The photos of the dial that belong to the task on screen. */
export function usePhotos(session: ReadingSession) {
  const { state } = session
  const photos = shallowRef<PhotoRecord[]>([])

  async function list() {
    const row = state.item
    const found = row ? await listPhotos({ ...photographed(session.table, row), kind: 'zc' }) : []
    if (row?.rowid === state.item?.rowid) photos.value = found
  }

  watch(
    () => state.item?.rowid,
    () => {
      photos.value = []
      void list()
    },
    { immediate: true },
  )
  // Whatever takes a photo, a key or the question of a check, raises this flag or reads the row again.
  watch([() => state.isphotoflag, () => state.item], list)

  return {
    photos,
    async take() {
      await session.camera.showCamera()
      await list()
    },
    async scan() {
      await session.camera.scanMeter()
      await list()
    },
    async remove(photo: PhotoRecord) {
      await deletePhotos([photo], session.table)
      await list()
      if (!photos.value.length) session.camera.forgetPhoto()
    },
  }
}
