import { uploadBillFile } from '@/api/billForms'
import { isStored, uploadPhotos, type PhotoUpload } from '@/api/file'
import { media, type PhotoRecord } from '@/common/photos'
import { text } from '@/common/stored'
import { outbox, type Answer } from '@/engines/outbox'
import { RequestFailed } from '@/http/failure'
import { identity } from '@/http/mis'
import { files } from '@/platform/files'
import { storedText } from '@/platform/storage'

interface Details extends Pick<PhotoUpload, 'taskSent' | 'clientId' | 'fileType'> {
  /** What stands for a company or user number that is not known. */
  unknown?: '' | '100'
}

/** Photos, voice notes and videos on record that wait for the business server. Each travels by itself, so a large one holds up no other. */
export const photoOutbox = ({ unknown = '', ...details }: Details = {}) =>
  outbox({
    title: '照片',
    table: 'pht_record',
    columns: ['iname', 'ipath'],
    name: 'iname',
    waits: () => ({
      sql: `isupload is not '1' and imgtype in (${media.all.map(() => '?').join(', ')})`,
      values: media.all,
    }),
    alone: 3,
    async post([{ iname, ipath }]): Promise<Answer> {
      const file = await files.read(text(ipath))
      if (!file) return { refused: 'all', message: '照片文件已不在手机上' }
      const { ltdNo, userNo } = identity()
      const sender = { ltdNo: ltdNo || unknown, userNo: userNo || unknown }
      const reply = await uploadPhotos([{ file, filename: text(iname) }], { ...sender, ...details })
      if (!isStored(reply)) throw new RequestFailed(reply)
      return { refused: [], message: '' }
    },
  })

/** Sends one photo; true when the server has it. */
export async function sendPhoto({ ipath }: PhotoRecord, details?: Details): Promise<boolean> {
  const { left, stop } = await photoOutbox(details).send({ sql: 'ipath = ?', values: [ipath] })
  return !left.length && !stop
}

/** Pictures of bills and their households, for the workflow engine. Its id for each stays with the record. */
export const billPhotoOutbox = outbox({
  title: '照片',
  table: 'pht_record_billno',
  columns: ['iname', 'ipath', 'iaddpeople'],
  name: 'iaddpeople',
  waits: () => ({ sql: `isupload is not '1' and userno is ?`, values: [storedText('userno')] }),
  alone: 3,
  async post([{ iname, ipath }]) {
    const file = await files.read(text(ipath))
    if (!file) return { refused: 'all', message: '照片文件已不在手机上' }
    const { fileid } = await uploadBillFile(file, text(iname))
    return { refused: [], message: '', keeps: { fileid } }
  },
})
