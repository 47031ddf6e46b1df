import { shallowRef, watch } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import { all } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn, ownTasks, UNSENT } from '@/common/tasks'
import type { ListRow, Opening } from '@/engines/lists'
import { askToGiveUpAll, isRefusedWithOthers, onlyFrom, refusalOf } from '@/engines/outbox'
import {
  bookScreen,
  CAME_EARLY,
  OVERTAKEN,
  readingOutbox,
  uploadForms,
  type UploadForm,
} from '@/features/reading'
import { NOT_TAKEN } from '@/http/mis'
import { navigation, onPageShow } from '@/platform/navigation'
import { rereads, reviews, screenAgain } from '../lists/again'
import { isOfLastPeriod } from '../readingPeriod'
import { runningUpload, uploadResults } from './runningUpload'
import { oneReading } from './uploads'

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

/** Why a reading is listed as refused; '' where it isn't listed. */
function reasonOf(row: Row, isLate: boolean): string {
  const reason = refusalOf(row)
  // Refused only together with others, it goes again with the next upload: listed only if it holds up new tasks.
  if (!reason) return row.own && isLate && isRefusedWithOthers(row) ? NOT_TAKEN : ''
  const colleague = text(row.copyUser)
  // A colleague's reading has no keys beside it: the words tell why.
  return row.own || reason === onlyFrom(colleague)
    ? reason
    : `${reason}（由工号${colleague}本人处理）`
}

async function refusedOf(kind: Kind) {
  const { table } = kind.form
  const own = isOwn('copyUser')
  const { sql, values } = all(UNSENT, 'refusal is not null', ownTasks(table))
  const rows = await selectSql<Row>(
    `select rowid, *, ${own.sql} own from ${table} where ${sql} order by rowid`,
    'smartphone',
    [...own.values, ...values],
  )
  return rows.map((row) => {
    // Only readings have a period.
    const isLate = table === 'tb_task' && isOfLastPeriod(row)
    const reason = reasonOf(row, isLate)
    return {
      kind,
      row,
      key: `${table} ${row.rowid}`,
      name: text(row.clientName),
      address: text(row.address),
      clientId: text(row.clientId),
      meterNo: text(row.meterNo),
      reason,
      isLate,
      mark: isLate ? '上期' : undefined,
      canSendAgain: reason === CAME_EARLY || (isLate && reason !== OVERTAKEN),
      isColleagues: !row.own,
    }
  })
}

type Refused = Awaited<ReturnType<typeof refusedOf>>[number]

const named = ({ row }: Refused) => ({ rowid: row.rowid, name: row.clientId })

const oneOf = (refused: Refused) => ({ rows: [refused], whose: `户号${refused.clientId}` })

/** Where a reading that is given up doesn't simply stay open: when its water will be billed. */
function outcomeOf({ reason, isLate }: Refused): string | undefined {
  if (reason === OVERTAKEN) return '这部分水量已计入之后的抄表'
  return isLate ? '这部分水量将计入下一次抄表' : undefined
}

/** Readings, reviews and re-reads that the server refused as they stand. What is put right and sent leaves it. */
export function useRefusedReadings(changed: () => void) {
  const readings = shallowRef<Refused[]>([])

  async function load() {
    const rows = (await Promise.all(kinds.map(refusedOf))).flat()
    readings.value = rows.filter(({ reason }) => reason)
  }
  onPageShow(load)
  watch(runningUpload, load)

  const sendAgain = ({ kind, row }: Refused) => uploadResults(oneReading(kind.form, row.rowid))

  function correct({ kind, row }: Refused) {
    const { page, query } = kind.opens(row)
    void navigation.open(page, query)
  }

  async function giveUp(refused: Refused) {
    const chosen = refused.isLate ? await chooseLate(refused) : oneOf(refused)
    if (!chosen) return
    const box = readingOutbox(refused.kind.form)
    const what = `${chosen.whose}的${refused.isLate ? '上期' : ''}${box.title}`
    if (!(await askToGiveUpAll(box, chosen.rows.map(named), what, outcomeOf(refused)))) return
    changed()
    await load()
  }

  /** Readings of the last period hold up the new one, and one reason may have met many of them. */
  async function chooseLate(refused: Refused) {
    const alike = readings.value.filter(
      ({ isLate, isColleagues, reason }) => isLate && !isColleagues && reason === refused.reason,
    )
    if (alike.length === 1) return oneOf(refused)
    const many = { rows: alike, whose: `原因相同的${alike.length}户` }
    return chooseFrom([oneOf(refused), many], ({ whose }) => whose, '放弃上期抄表数据')
  }

  return { readings, sendAgain, correct, giveUp }
}
