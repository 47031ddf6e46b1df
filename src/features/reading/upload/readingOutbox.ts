import { uploadCopyData, type CopyDataPacket } from '@/api/copy'
import { uploadOrRefuse } from '@/api/salary'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { together } from '@/common/sqllite_utils/sqlutil'
import { resultsIn, unsavedFigures, type ReadingTable } from '@/common/tasks'
import { exceptNamed, outbox, type PacketAnswer } from '@/engines/outbox'
import { byNumber, identity } from '@/http/mis'
import {
  countFromTaken,
  holdOvertaken,
  isNotOvertaken,
  OVERTAKEN,
  type Taken,
} from './colleaguesReadings'
import { CAME_EARLY, copyDataRecord, sentColumns, type UploadForm } from './sentRecord'
import { emptied, usualTraces } from '../rules/savedColumns'

// Both accept by the number alone: readings that they leave out must not count as sent.
const endpoints: Record<UploadForm['path'], (packet: CopyDataPacket) => Promise<PacketAnswer>> = {
  'api/salary/hv/uploadCopyData': async (packet) =>
    exceptNamed(await byNumber(uploadOrRefuse(packet)), 'unsaid'),
  'copy/uploadCopyData': async (packet) =>
    exceptNamed(await byNumber(uploadCopyData(packet)), 'all taken'),
}

export type PostReadings = (form: UploadForm, packet: CopyDataPacket) => Promise<PacketAnswer>
const toServer: PostReadings = (form, packet) => endpoints[form.path](packet)

/** Each reading counts from that of the period before, whoever has made it. */
const inPeriods = {
  inTurn: 'scantime',
  after: { sql: isNotOvertaken, otherwise: OVERTAKEN },
  also: (taken: readonly Taken[]) => [countFromTaken(taken), holdOvertaken],
}

/** Holds readings back over which their reader has typed another figure, unsaved yet: the old one would be billed. */
const corrected = (table: ReadingTable) => async (rowids: readonly number[], reader: string) => {
  const those = {
    sql: 'rowid in (select value from json_each(?))',
    values: [JSON.stringify(rowids)],
  }
  const figures = await unsavedFigures(table, those, reader)
  return new Map(
    figures.map(({ row, label, typed }) => [row.rowid, `录入的${label}${typed}尚未保存`]),
  )
}

/** Readings, reviews and re-reads that wait. The screen that takes them and the day's upload send from here. */
export function readingOutbox(form: UploadForm, post = toServer) {
  const readings = outbox({
    title: '抄表数据',
    // The type stands for all three tables: the others lack one of its columns, and their forms never ask for that.
    ...resultsIn(form.table as 'tb_task_fh'),
    columns: [...new Set(['clientId' as const, ...sentColumns(form)])],
    name: 'clientId',
    leftOut: CAME_EARLY,
    held: corrected(form.table),
    ...(form.table === 'tb_task' && inPeriods),
    givenUp: emptied({ clears: usualTraces }) as Partial<TableRow<'tb_task_fh'>>,
    post(rows) {
      const { appId, ltdNo, userNo } = identity()
      const param = rows.map((row) => copyDataRecord(form, row))
      // Where the company isn't known, readings go out as those of company 1, reviews with an empty number.
      return post(form, { appId, ltdNo: ltdNo || (form.taskType === 4 ? '' : 1), userNo, param })
    },
  })
  const send: typeof readings.send = async (...which) => {
    if (form.table === 'tb_task') await together([holdOvertaken]).catch(() => {})
    return readings.send(...which)
  }
  return { ...readings, send }
}

export type ReadingOutbox = ReturnType<typeof readingOutbox>
