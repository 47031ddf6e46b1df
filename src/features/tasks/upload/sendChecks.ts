import { uploadCycleData } from '@/api/cycle'
import { columnsOf, type TableRow } from '@/common/sqllite_utils/schema'
import { withNulls } from '@/common/stored'
import { outbox, whole } from '@/engines/outbox'
import type { SqlValue } from '@/platform/database'

type Check = TableRow<'tb_task_cycle'>

/** A check that was just made travels in a form of its own. */
function newRecord(check: Omit<Check, 'userNo'>): object {
  const { copyId, clientId, cliber, meterNo, factory, meterType, thisTo, cycleDate, remark } =
    withNulls(check)
  const found = { cliber, meterNo, factory, meterType, thisTo, cycleDate, remark }
  return { copyId, clientid: clientId, ...found, finished: '1', isupload: '0' }
}

/** Whose it is matters to the phone alone. */
const sent = columnsOf('tb_task_cycle').filter((column) => column !== 'userNo')

const checks = {
  title: '周期检数据',
  table: 'tb_task_cycle',
  columns: sent as Exclude<keyof Check, 'userNo'>[],
  name: 'clientId',
} as const

/** All periodic meter checks, whether the server has them or not. */
export const allChecks = outbox({
  ...checks,
  waits: () => ({ sql: 'true' }),
  post: async (rows) => whole(await uploadCycleData(rows.map(withNulls))),
})

const newChecks = outbox({
  ...checks,
  post: async (rows) => whole(await uploadCycleData(rows.map(newRecord))),
})

/** Sends the check of one reading, unless it went out meanwhile. */
export const sendCheck = (copyId: SqlValue, clientId: SqlValue) =>
  newChecks.send({ sql: 'copyId is ? and clientId is ?', values: [copyId, clientId] })
