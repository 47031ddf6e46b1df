import { computed, shallowRef, watch } from 'vue'
import {
  keepsPhotos,
  listPhotos,
  PHOTO_NEEDED,
  photographed,
  showPictures,
  takePhotoAway,
  type PhotoRecord,
} from '@/common/photos'
import { flag, text } from '@/common/stored'
import { refusalOf } from '@/engines/outbox'
import { removedPhotos } from '@/engines/photos'
import { toast } from '@/platform/dialogs'
import type { ReadingSession } from '../session'

/** The photos of the dial that belong to the task on screen. */
export function usePhotos(session: ReadingSession) {
  const { state, profile } = session
  const photos = shallowRef<PhotoRecord[]>([])
  const removed = removedPhotos<PhotoRecord>((photo, at) => {
    photos.value = [...photos.value.slice(0, at), photo, ...photos.value.slice(at)]
    void list()
  })

  async function list() {
    const row = state.item
    const found = row ? await listPhotos({ ...photographed(session.table, row), kind: 'zc' }) : []
    if (row?.rowid !== state.item?.rowid) return
    // The last one was deleted on the pages that show photos.
    if (photos.value.length && !found.length) session.camera.forgetPhoto()
    photos.value = found
  }

  watch(
    () => state.item?.rowid,
    () => {
      photos.value = []
      removed.forget()
      void list()
    },
    { immediate: true },
  )
  // Whatever takes a photo, a key or the question of a check, raises this flag or reads the row again.
  watch([() => state.isphotoflag, () => state.item], list)

  /** One that the server refuses can always be taken anew. */
  const isRefused = computed(() => photos.value.some(refusalOf))

  /** A customer who was read can be photographed. */
  const afterReading = computed(() => {
    const { afterReading } = profile.photo
    const isAllowed = afterReading === 'untilSent' ? !flag(state.item?.isupload) : afterReading
    return isRefused.value || Boolean(isAllowed)
  })
  const camera = computed(() => !session.entry.locked || afterReading.value)

  async function remove(photo: PhotoRecord) {
    if (photos.value.length === 1 && session.entry.needsPhoto) {
      const canAdd = isRefused.value || (camera.value && !profile.photo.notWhileWaiting)
      return toast(canAdd ? PHOTO_NEEDED : '这次抄表需要照片，请取消抄表后重拍')
    }
    const { task } = session
    const wasTaken = state.isphotoflag
    const { undo, end } = await takePhotoAway(photo)
    if (!task?.state.isOnScreen) return end()
    const at = photos.value.findIndex(({ ipath }) => ipath === photo.ipath)
    // Of two quick taps only the first has taken it away.
    if (at < 0) return
    photos.value = photos.value.filter((_, place) => place !== at)
    removed.add(photo, at, {
      end,
      async undo() {
        await undo()
        task.state.isphotoflag ||= wasTaken
      },
    })
    await list()
    if (!photos.value.length) session.camera.forgetPhoto()
  }

  return {
    camera,
    /** With those that were just deleted. */
    photos: computed(() => removed.among(photos.value)),
    count: computed(() => photos.value.length),
    locked: computed(() => keepsPhotos({ ...state.item, owner: state.item?.copyUser })),
    async take() {
      await session.camera.showCamera()
      await list()
    },
    async scan() {
      await session.camera.scanMeter()
      await list()
    },
    open(photo: PhotoRecord) {
      const { clientId, ipath: imgPath, task } = photo
      if (!profile.photo.opensPage) return showPictures([text(imgPath)])
      const query = { imgPath, clientId, task, reviewType: session.table }
      return session.services.screen.open('/pages/data/imgUpload', query)
    },
    remove,
  }
}
