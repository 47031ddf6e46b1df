import { ref, shallowRef } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import {
  countPhotos,
  listPhotos,
  sendPhoto,
  sendTogether,
  withoutLostPhotos,
  type PhotoCounts,
  type PhotoFilter,
  type PhotoRecord,
} from '@/common/photos'
import { toast, withLoading } from '@/platform/dialogs'

export const photoStates = [
  { key: 'sent', text: '已上传', filter: { sent: true } },
  { key: 'waiting', text: '未上传', filter: { sent: false } },
  { key: 'all', text: '全部', filter: {} },
] as const
type PhotoState = (typeof photoStates)[number]
const waiting = photoStates[1]

const fields = [
  { text: '户号', key: 'clientId' },
  { text: '表册号', key: 'sheetNo' },
] as const

/** The photos of all customers on the phone: by whether the server has them, or searched for. */
export function useAllPhotos() {
  const chosen = shallowRef<PhotoState>(waiting)
  const counts = shallowRef<PhotoCounts>({ sent: 0, waiting: 0, all: 0 })
  const photos = shallowRef<PhotoRecord[]>()
  const field = shallowRef<(typeof fields)[number]>(fields[0])
  const wanted = ref('')
  /** What the grid shows. */
  let shown: PhotoFilter = {}
  /** What the next upload takes: all that wait, or what the last search found. */
  let toSend: PhotoRecord[] = []

  async function count() {
    counts.value = await countPhotos()
  }

  async function show(filter: PhotoFilter): Promise<PhotoRecord[]> {
    shown = filter
    const found = await listPhotos(filter)
    if (shown === filter) photos.value = found
    return found
  }

  async function choose(state: PhotoState) {
    chosen.value = state
    const found = await show(state.filter)
    if (chosen.value !== state) return
    if (found.length) counts.value = { ...counts.value, [state.key]: found.length }
  }

  async function start() {
    await Promise.all([count(), choose(waiting)])
    toSend = photos.value ?? []
  }

  async function chooseField() {
    field.value = (await chooseFrom(fields, ({ text }) => text)) ?? field.value
  }

  async function search() {
    if (!wanted.value) return toast('查询数据不能为空')
    const found = await show({ [field.value.key]: wanted.value })
    if (found.length) toSend = found
    else toast('暂未找到查询数据')
  }

  async function send() {
    if (!toSend.length) return toast('图片已上传')
    const sent = await withLoading('附件上传中，请稍等', async () => {
      const there = await withoutLostPhotos(toSend)
      const [only] = there
      return there.length === 1
        ? sendPhoto(only, { unknown: '100' })
        : sendTogether(there, { unknown: '100' })
    })
    if (sent) toSend = await listPhotos({ sent: false })
    else toast('上传失败')
    await Promise.all([count(), show(shown)])
  }

  void start()
  return { chosen, counts, photos, field, wanted, choose, chooseField, search, send }
}
