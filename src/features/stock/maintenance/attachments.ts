import { attachmentAddress } from '@/api/file'
import { text } from '@/common/stored'
import type { RecordFile } from '@/engines/records'

/** The pictures behind a list of file ids. */
export const picturesIn = (ids: unknown): RecordFile[] =>
  text(ids)
    .split(',')
    .filter(Boolean)
    .map((id, index) => ({ name: `图片${index + 1}.jpg`, address: attachmentAddress(id) }))
