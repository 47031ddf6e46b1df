import { uploadCopyData, type CopyDataPacket } from '@/api/copy'
import { uploadCopyData as uploadOrRefuse } from '@/api/salary'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { identity, type MisReply } from '@/http/mis'
import {
  copyDataRecord,
  markSent,
  sentColumns,
  type ReadingUpload,
  type TaskRow,
  type UploadForm,
} from '@/features/reading'
import { UNSENT } from '../unsent'
import { allOrNone, deliver, type Refusal } from './deliver'
import { inTurn } from './inTurn'

type Post = (packet: CopyDataPacket) => Promise<MisReply<Refusal[]>>

const endpoints: Record<UploadForm['path'], Post> = {
  'api/salary/hv/uploadCopyData': uploadOrRefuse,
  'copy/uploadCopyData': (packet) => allOrNone(uploadCopyData(packet)),
}

function packet(form: UploadForm, rows: readonly TaskRow[]): CopyDataPacket {
  const { appId, ltdNo, userNo } = identity()
  const param = rows.map((row) => copyDataRecord(form, row))
  // Readings of an unknown company count as the first one's; reviews don't.
  return { appId, ltdNo: ltdNo || (form.taskType === 4 ? '' : 1), userNo, param }
}

/** The rows as they are now, without those that were cancelled or reached the server meanwhile. */
async function stillWaiting(table: UploadForm['table'], rows: readonly TaskRow[]) {
  const customers = new Map(rows.map(({ rowid, clientId }) => [rowid, clientId]))
  const current = await selectSql<TaskRow>(
    `select rowid, * from ${table}
      where rowid in (select value from json_each(?)) and ${UNSENT} order by rowid`,
    'smartphone',
    [JSON.stringify([...customers.keys()])],
  )
  return current.filter(({ rowid, clientId }) => customers.get(rowid) === clientId)
}

const nextPacket = inTurn()

/** Takes readings to the server, for the upload page and for the reading screens. */
export const readingUpload: ReadingUpload = {
  send: (form, rows) =>
    nextPacket(() =>
      deliver({
        find: () => stillWaiting(form.table, rows),
        post: (waiting) => endpoints[form.path](packet(form, waiting)),
        mark: (row) => markSent(form.table, row, sentColumns(form)),
      }),
    ),
}
