import { uploadCycleData } from '@/api/cycle'
import { columnsOf, type TableRow } from '@/common/sqllite_utils/schema'
import { withNulls } from '@/common/stored'
import { isOwn, resultsIn } from '@/common/tasks'
import { outbox, whole } from '@/engines/outbox'
import type { SqlValue } from '@/platform/database'

type SentCheck = Omit<TableRow<'tb_task_cycle'>, 'userNo' | 'refusal'>

/** The phone alone wants to know whose it is, and why it was refused. */
const columns = columnsOf('tb_task_cycle').filter(
  (column) => !['userNo', 'refusal'].includes(column),
) as (keyof SentCheck)[]

/** A check that was just made travels in a form of its own. */
function newRecord(check: SentCheck): object {
  const { copyId, clientId, cliber, meterNo, factory, meterType, thisTo, cycleDate, remark } =
    withNulls(check)
  const found = { cliber, meterNo, factory, meterType, thisTo, cycleDate, remark }
  return { copyId, clientid: clientId, ...found, finished: '1', isupload: '0' }
}

const checks = {
  title: '周期检数据',
  ...resultsIn('tb_task_cycle'),
  columns,
  name: 'clientId',
  givenUp: 'gone',
} as const

/** All periodic meter checks of the user, whether the server has them or not. */
export const allChecks = outbox({
  ...checks,
  waits() {
    const { sql, values } = isOwn('userNo')
    return { sql: `isupload is not 1 or ${sql}`, values }
  },
  post: async (rows) => whole(await uploadCycleData(rows.map(withNulls))),
})

const newChecks = outbox({
  ...checks,
  post: async (rows) => whole(await uploadCycleData(rows.map(newRecord))),
})

/** Sends the check of one reading, unless it went out meanwhile. */
export const sendCheck = (copyId: SqlValue, clientId: SqlValue) =>
  newChecks.send({ sql: 'copyId is ? and clientId is ?', values: [copyId, clientId] })
