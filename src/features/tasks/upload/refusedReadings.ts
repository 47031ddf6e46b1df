import { shallowRef, watch } from 'vue'
import { all } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn, ownTasks, UNSENT } from '@/common/tasks'
import type { ListRow, Opening } from '@/engines/lists'
import { askToGiveUp, refusalOf } from '@/engines/outbox'
import { bookScreen, readingOutbox, uploadForms, type UploadForm } from '@/features/reading'
import { navigation, onPageShow } from '@/platform/navigation'
import { rereads, reviews, screenAgain } from '../lists/again'
import { runningUpload } from './runningUpload'

interface Kind {
  form: UploadForm
  opens(row: ListRow): Opening
}

const kinds: readonly Kind[] = [
  { form: uploadForms.full, opens: (row) => bookScreen(['已抄'])(row, 0) },
  { form: uploadForms.review, opens: screenAgain(reviews) },
  { form: uploadForms.reread, opens: screenAgain(rereads) },
]

type Row = ListRow & { rowid: number; own: 0 | 1 }

async function refusedOf(kind: Kind) {
  const { table } = kind.form
  const own = isOwn('copyUser')
  const { sql, values } = all(UNSENT, 'refusal is not null', ownTasks(table))
  const rows = await selectSql<Row>(
    `select rowid, *, ${own.sql} own from ${table} where ${sql} order by rowid`,
    'smartphone',
    [...own.values, ...values],
  )
  return rows.map((row) => ({
    kind,
    row,
    key: `${table} ${row.rowid}`,
    name: text(row.clientName),
    address: text(row.address),
    clientId: text(row.clientId),
    meterNo: text(row.meterNo),
    reason: refusalOf(row),
    isColleagues: !row.own,
  }))
}

type Refused = Awaited<ReturnType<typeof refusedOf>>[number]

/** Readings, reviews and re-reads that the server refused as they stand. Who was put right and sent is gone. */
export function useRefusedReadings(changed: () => void) {
  const readings = shallowRef<Refused[]>([])

  async function load() {
    const rows = (await Promise.all(kinds.map(refusedOf))).flat()
    readings.value = rows.filter(({ reason }) => reason)
  }
  onPageShow(load)
  watch(runningUpload, load)

  function correct({ kind, row }: Refused) {
    const { page, query } = kind.opens(row)
    void navigation.open(page, query)
  }

  async function giveUp({ kind, row }: Refused) {
    const given = { rowid: row.rowid, name: row.clientId }
    if (!(await askToGiveUp(readingOutbox(kind.form), given))) return
    changed()
    await load()
  }

  return { readings, correct, giveUp }
}
