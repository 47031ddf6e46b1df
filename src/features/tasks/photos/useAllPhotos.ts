import { shallowRef } from 'vue'
import { listPhotos, withoutLostPhotos } from '@/common/photos'
import { useList } from '@/engines/lists'
import { photoOutbox, tellPhotosLeft } from '@/engines/photos'
import { toast } from '@/platform/dialogs'
import { allPhotos, photosAsked } from './allPhotos'

export const WAITING = 1

/** The photo manager: it sends all that waits of what its tab or the search is about. */
export function useAllPhotos() {
  const state = useList(allPhotos)
  const sending = shallowRef<{ place: number; total: number }>()
  state.index.value = WAITING

  async function send() {
    if (sending.value) return
    const asked = { tab: state.index.value, searched: state.searched.value }
    const waiting = await listPhotos({ ...photosAsked(asked), sent: false })
    if (!waiting.length) return toast('图片已上传')
    sending.value = { place: 0, total: waiting.length }
    try {
      const there = await withoutLostPhotos(waiting)
      const paths = JSON.stringify(there.map(({ ipath }) => ipath))
      const theirs = { sql: 'ipath in (select value from json_each(?))', values: [paths] }
      const sent = await photoOutbox({ unknown: '100' }).send(
        theirs,
        (place, total) => (sending.value = { place, total }),
      )
      tellPhotosLeft(sent)
    } finally {
      sending.value = undefined
    }
    await state.show()
  }

  return { state, sending, send }
}
