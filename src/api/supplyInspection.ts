import { thisArea } from '@/config/thisArea'
import { pathPart } from '@/http/address'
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
  const header = { Authorization: `Bearer ${storedText('token')}` }
  return uploadFiles<unknown>(url, files, {}, { header })
}

/** Hands in the form fields of a finished subtask; status 200 means that they were taken. */
export function submitInspection(id: string, fields: unknown[]) {
  const path = `inspect-api/api/v1/inspect-subtask/halvenor/submit/${pathPart(id)}`
  return bodyOf(httpUtil.post(thisArea.unifyPlatUrl + path, fields, 'json', {}, '2'))
}
