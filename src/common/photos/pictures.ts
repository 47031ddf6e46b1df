import { toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { previewImages } from '@/platform/preview'

/** A picture of this phone is known by its path, one of a server by its address. */
const isAddress = (path: string) => /^(https?|blob|data):|^\//.test(path)

/** What an image element can show; undefined when the file is gone. Give it back after use. */
export async function pictureAddress(path: string): Promise<string | undefined> {
  return isAddress(path) ? path : files.url(path)
}

export function releasePicture(path: string, address: string | undefined): void {
  if (address && !isAddress(path)) files.release(address)
}

/** Shows pictures over the whole screen, beginning with one of them. */
export async function showPictures(paths: readonly string[], first = 0): Promise<void> {
  const addresses = await Promise.all(paths.map(pictureAddress))
  try {
    const there = addresses.filter((address) => address !== undefined)
    if (!there.length) return toast('图片不存在')
    const before = addresses.slice(0, first).filter((address) => address !== undefined)
    await previewImages(there, before.length)
  } finally {
    paths.forEach((path, index) => releasePicture(path, addresses[index]))
  }
}
