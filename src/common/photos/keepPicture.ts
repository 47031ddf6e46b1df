import { Problem } from '@/common/problemText'
import { files } from '@/platform/files'
import { shrinkImage } from '@/platform/image'
import { newPhotoName, savedPath } from './photoName'

/** A clerk can read a meter on it, and a slow line carries it. */
const READABLE = { longest: 1600, quality: 0.8 }
const LIGHT = 500 * 1024

/** Keeps a picture as it was taken, only smaller, and gives its name; it lies at the `savedPath` of that. */
export async function keepPicture(image: Blob, owner: string | null): Promise<string> {
  const name = newPhotoName(owner)
  const isHeic = /hei[cf]/.test(image.type)
  const smaller =
    (isHeic || image.size > LIGHT) && (await shrinkImage(image, READABLE).catch(() => undefined))
  // Android's album may hold photos that neither its browser nor the office can open.
  if (isHeic && !smaller) throw new Problem('无法使用HEIC格式的图片，请直接拍摄或选择其他图片')
  await files.save(savedPath(name), smaller || image)
  return name
}
