import { settings } from '@/config/settings'
import { uploadFiles } from '@/http/upload'
import { absoluteUrl } from '@/platform/http'
import { storedText } from '@/platform/storage'

export interface WarehouseFile {
  ossId: string
  url: string
  uuid: string
}

/** Puts one file into the warehouse service's store. Never rejects. */
export const uploadWarehouseFile = (file: Blob, filename: string) =>
  uploadFiles<WarehouseFile | undefined>(
    `${absoluteUrl(settings.warehouseUrl)}oss-api/api/v1/file/file-url`,
    [{ name: 'file', file, filename }],
    {},
    {
      header: {
        'x-tenantid-header': storedText('tenantId'),
        Authorization: `Bearer ${storedText('token')}`,
      },
    },
  )
