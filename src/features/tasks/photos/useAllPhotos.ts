import { ref, shallowRef } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import {
  countPhotos,
  listPhotos,
  withoutLostPhotos,
  type PhotoCounts,
  type PhotoFilter,
  type PhotoRecord,
} from '@/common/photos'
import { photoOutbox } from '@/engines/photos'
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
  }

  async function chooseField() {
    field.value = (await chooseFrom(fields, ({ text }) => text)) ?? field.value
  }

  async function search() {
    if (!wanted.value) return toast('查询数据不能为空')
    const filter = { [field.value.key]: wanted.value }
    if ((await listPhotos(filter)).length) await show(filter)
    else toast('暂未找到查询数据')
  }

  /** Sends those on screen that the server hasn't got. */
  async function send() {
    const unsent = (photos.value ?? []).filter(({ isupload }) => isupload !== '1')
    if (!unsent.length) return toast('图片已上传')
    const { left } = await withLoading('附件上传中，请稍等', async (loading) => {
      const there = await withoutLostPhotos(unsent)
      const paths = JSON.stringify(there.map(({ ipath }) => ipath))
      const theirs = { sql: 'ipath in (select value from json_each(?))', values: [paths] }
      return photoOutbox({ unknown: '100' }).send(theirs, (place, total) =>
        loading.say(`附件上传中，请稍等 ${place}/${total}`),
      )
    })
    if (left.length) toast(`${left.length}张图片上传失败，${left[0].reason}`)
    await Promise.all([count(), show(shown)])
  }

  void start()
  return { chosen, counts, photos, field, wanted, choose, chooseField, search, send }
}
