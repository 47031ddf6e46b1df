import { thisArea } from '@/config/thisArea'
import { pathPart } from '@/http/serverAddress'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf } from '@/http/mis'
import { uploadFiles, type UploadedFile } from '@/http/upload'
import { storedText } from '@/platform/storage'

export interface InspectionPhotos {
  files: UploadedFile[]
  latitude: string
  longitude: string
  shotTime: string
}

/** The platform stamps place and time onto the photos and answers with their records. Never rejects. */
export function uploadInspectionPhotos({ files, latitude, longitude, shotTime }: InspectionPhotos) {
  const query = new URLSearchParams({ latitude, longitude, shotTime })
  const url = `${thisArea.unifyPlatUrl}oss-api/api/v1/file/batch-file-watermark?${query}`
  const token = storedText('token')
  // A login at the business server alone brings none: there the company tells who asks.
  const company: Record<string, string> = token ? {} : { 'x-ltdno-header': storedText('ltdno') }
  const header = { Authorization: `Bearer ${token}`, ...company }
  return uploadFiles<unknown>(url, files, {}, { header })
}

/** Hands in the form fields of a finished subtask, which may come twice; status 200 means that they were taken. */
export function submitInspection(id: string, fields: unknown[]) {
  const path = `inspect-api/api/v1/inspect-subtask/halvenor/submit/${pathPart(id)}`
  return bodyOf(httpUtil.post(thisArea.unifyPlatUrl + path, fields, 'json', { once: false }, '2'))
}
