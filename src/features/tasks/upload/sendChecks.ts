import { uploadCycleData } from '@/api/cycle'
import { columnsOf, type TableRow } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isSet } from '@/common/stored'
import type { SqlValue } from '@/platform/database'
import { markSent, type UploadResult } from '@/features/reading'
import { UNSENT } from '../unsent'
import { allOrNone, deliver } from './deliver'
import { inTurn } from './inTurn'

type CheckRow = TableRow<'tb_task_cycle'>
type StoredCheck = CheckRow & { rowid: number }
const columns = columnsOf('tb_task_cycle') as (keyof CheckRow)[]

/** The check as it is stored; a member that nobody gave is null. */
function storedRecord({ rowid: _, ...check }: StoredCheck): CheckRow {
  const members = Object.entries(check).map(([name, value]) => [
    name,
    isSet(value) || value === '' ? value : null,
  ])
  return Object.fromEntries(members)
}

/** A check that was just made travels in a form of its own. */
function newRecord(check: StoredCheck): object {
  const { copyId, clientId, cliber, meterNo, factory, meterType, thisTo, cycleDate, remark } =
    storedRecord(check)
  const found = { cliber, meterNo, factory, meterType, thisTo, cycleDate, remark }
  return { copyId, clientid: clientId, ...found, finished: '1', isupload: '0' }
}

const nextPacket = inTurn()

function send(
  find: () => Promise<StoredCheck[]>,
  record: (check: StoredCheck) => object,
): Promise<UploadResult> {
  return nextPacket(() =>
    deliver({
      find,
      post: (checks) => allOrNone(uploadCycleData(checks.map(record))),
      mark: (check) => markSent('tb_task_cycle', check, columns),
    }),
  )
}

/** Sends all periodic meter checks, whether the server has them or not. */
export const sendAllChecks = () =>
  send(() => selectSql('select rowid, * from tb_task_cycle order by rowid'), storedRecord)

/** Sends the check of one reading, unless it went out meanwhile. */
export const sendCheck = (copyId: SqlValue, clientId: SqlValue) =>
  send(
    () =>
      selectSql(
        `select rowid, * from tb_task_cycle where copyId is ? and clientId is ? and ${UNSENT}`,
        'smartphone',
        [copyId, clientId],
      ),
    newRecord,
  )
