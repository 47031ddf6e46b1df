import { thisArea } from '@/config/thisArea'
import { businessBase } from '@/http/serverAddress'
import type { Reply } from '@/http/client'
import { MIS_BASE, URL_BASE } from '@/http/httpUtil'
import { identity, isOk, postMis, type Identity, type MisReply } from '@/http/mis'
import { uploadFiles } from '@/http/upload'

export interface StoredFile {
  sha1?: string
}

export interface PhotoUpload extends Partial<Identity> {
  clientId?: string
  fileType?: string
  /** The task that the photos belong to has already reached the server. */
  taskSent?: boolean
  /** Where the server of the edition is meant, whatever was typed on the login page. */
  base?: typeof URL_BASE
  onProgress?(share: number): void
}

type UploadReply = Reply<MisReply<StoredFile[]> | undefined>

/** Sends photos under the names by which the server and the task know them. Never rejects: ask `isStored`. */
export function uploadPhotos(
  photos: { file: Blob; filename: string }[],
  { taskSent = false, base = businessBase(), onProgress, ...given }: PhotoUpload = {},
): Promise<UploadReply> {
  const url = `${base}${MIS_BASE}file/${taskSent ? 'copyFileUpload' : 'upload'}`
  const parts = photos.map(({ file, filename }, index) => ({
    name: photos.length === 1 ? 'file' : `file[${index}]`,
    file,
    filename: filename.split('/').at(-1)!,
  }))
  const filename = photos.map((photo) => photo.filename).join(',')
  return uploadFiles(url, parts, { ...identity(), ...given, filename }, { onProgress })
}

/** Only this means that the server has so many photos: a refusal may come with status 200. */
export function isStored(
  { statusCode, data }: UploadReply,
  count = 1,
  edition = thisArea.name,
): boolean {
  if (statusCode !== 200 || !data) return false
  const stored = Array.isArray(data.data) ? data.data.filter((file) => file?.sha1) : []
  // Pirrowe's server agrees to photos that it then doesn't store.
  return stored.length >= count || (isOk(data) && edition !== 'pirrowe')
}

/** The ids of the customer's photos, joined by ",". */
export const searchClientFileid = (clientId: string) =>
  postMis<string>('file/searchClientFileid', { clientId })

/** The address of a photo on the server, fit for an image. */
export const photoAddress = (fileid: string) =>
  `${URL_BASE}${MIS_BASE}api/external/readImg?fileid=${encodeURIComponent(fileid)}`

/** The same for what was attached to a task or a customer; some files are known by their names, too. */
export const attachmentAddress = (fileid: string, filename?: string) => {
  const file = { ltdNo: identity().ltdNo, fileid, ...(filename && { filename }) }
  return `${URL_BASE}${MIS_BASE}file/down?${new URLSearchParams(file)}`
}
