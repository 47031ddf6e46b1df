import { computed, reactive, ref } from 'vue'
import {
  forgetBillPhoto,
  newPhotoName,
  openBillNumber,
  savedPath,
  recordBillPhoto,
} from '@/common/photos'
import { thisArea } from '@/config/thisArea'
import type { Reply } from '@/http/client'
import { isOk, type MisReply } from '@/http/mis'
import { uploadFiles } from '@/http/upload'
import { pickImages } from '@/platform/camera'
import { toast } from '@/platform/dialogs'
import { files } from '@/platform/files'

export interface PictureSettings {
  /** Where new pictures go; without it they are only listed. */
  serverUrl?: string
  formData?: Record<string, string>
  limit?: number
  /** The name of the file's part in the form. */
  fileKeyName?: string
  showUploadProgress?: boolean
}

export interface Picture {
  path: string
  state: 'there' | 'sending' | 'failed'
  /** What the server answered when it took the picture. */
  answer?: unknown
  /** The name of the file that was saved for a picture added here. */
  name?: string
  /** Those that were added together, until the page has heard of them. */
  batch?: number
}

export interface PictureChange {
  allImages: string[]
  fileIdArr: unknown[]
}
interface Listeners {
  added(change: PictureChange & { currentImages: string[] }): void
  deleted(change: PictureChange & { currentImage: string }): void
  listed(paths: string[]): void
}

const USUAL_NUMBER = 9

/** Some servers answer a plain list; one that answers a code must say that it took the file. */
function wasTaken({ statusCode, data }: Reply): boolean {
  const coded = typeof data === 'object' && data !== null && 'code' in data
  return statusCode === 200 && (!coded || isOk(data as MisReply))
}

export function usePictures(settings: PictureSettings, listeners: Listeners) {
  const pictures = ref<Picture[]>([])
  let batches = 0
  const paths = computed(() => pictures.value.map((picture) => picture.path))
  const left = () => (settings.limit ?? Infinity) - pictures.value.length
  const change = (): PictureChange => ({
    allImages: paths.value,
    fileIdArr: pictures.value.map((picture) => picture.answer),
  })

  /** Takes over the page's list. What the page hasn't heard of yet stays, unless it starts afresh. */
  function show(wanted: readonly string[]) {
    if (wanted.join('\n') === paths.value.join('\n')) return
    const known = new Map(pictures.value.map((picture) => [picture.path, picture]))
    const unheard = wanted.length
      ? pictures.value.filter(({ batch, path }) => batch !== undefined && !wanted.includes(path))
      : []
    pictures.value = [
      ...wanted.map((path) => known.get(path) ?? ({ path, state: 'there' } as Picture)),
      ...unheard,
    ]
  }

  async function add() {
    const images = await pickImages({ count: settings.limit === undefined ? USUAL_NUMBER : left() })
    if (!images.length) return
    if (images.length > left()) {
      const text = `图片总数限制为${settings.limit}张，当前还可以选${left()}张`
      return toast(text, { duration: 2000 })
    }
    const added: Picture[] = []
    const batch = ++batches
    try {
      for (const image of images) {
        const name = newPhotoName(openBillNumber())
        await files.save(savedPath(name), image)
        added.push(reactive<Picture>({ path: savedPath(name), name, state: 'there', batch }))
      }
    } catch {
      toast('图片保存失败')
    }
    pictures.value.push(...added)
    if (added.length) await send(added)
  }

  /** Sends pictures side by side; the page hears of a batch once the server has all of it. */
  async function send(some: Picture[]) {
    const url = settings.serverUrl
    let done = 0
    const sendOne = async (picture: Picture) => {
      await upload(picture, url!)
      if (picture.state !== 'there' || !settings.showUploadProgress) return
      toast(`上传进度：${++done}/${some.length}`, { duration: 1000 })
    }
    if (url) await Promise.all(some.map(sendOne))

    const batch = pictures.value.filter((picture) => picture.batch === some[0].batch)
    if (!batch.length || batch.some((picture) => picture.state !== 'there')) return
    for (const picture of batch) picture.batch = undefined
    listeners.added({ currentImages: batch.map((picture) => picture.path), ...change() })
    listeners.listed(paths.value)
  }

  async function upload(picture: Picture, url: string) {
    const { path, name = '' } = picture
    const waited = picture.state === 'failed'
    picture.state = 'sending'
    const file = await files.read(path).catch(() => undefined)
    if (!file) return void (picture.state = 'failed')
    const part = { name: settings.fileKeyName ?? 'files', file, filename: name.split('/').at(-1)! }
    const reply = await uploadFiles(url, [part], settings.formData ?? {})
    const taken = wasTaken(reply)
    if (taken) picture.answer = reply.data
    picture.state = taken ? 'there' : 'failed'
    if (!thisArea.isShowAgency) return
    // The offline list sends it later: once, and only if the server doesn't have it by then.
    try {
      if (waited) await forgetBillPhoto(path)
      if (reply.statusCode === undefined) await recordBillPhoto(name, path)
    } catch {
      toast('图片保存失败')
    }
  }

  async function remove(picture: Picture) {
    pictures.value = pictures.value.filter((other) => other.path !== picture.path)
    listeners.deleted({ currentImage: picture.path, ...change() })
    listeners.listed(paths.value)
    if (thisArea.isShowAgency) {
      await forgetBillPhoto(picture.path)
      toast('删除成功')
    }
    if (picture.name) await files.remove(picture.path)
  }

  /** Two pictures change places, and their answers with them. */
  function swap(from: number, to: number) {
    const list = [...pictures.value]
    ;[list[from], list[to]] = [list[to], list[from]]
    pictures.value = list
    listeners.listed(paths.value)
  }

  return { pictures, paths, left, show, add, retry: (one: Picture) => send([one]), remove, swap }
}
