import type { Change } from '@/common/sqllite_utils/sqlutil'
import { taskKeySql } from '@/common/tasks'
import type { TaskRow } from '../row'
import { zeroedOrChangedSql } from '../rules/rowTests'

// Readers share phones, and customers go from one to another: two of them may have read the same meter. What the server
// has taken from the one changes what the other's reading tells.

export type Taken = Pick<TaskRow, 'clientId' | 'thisCopyDate'>

/** In SQL, with the readings as its value: the server has just taken the row. */
const isTaken = (row: string) => `${row}.isupload is 1 and (${row}.clientId, ${row}.thisCopyDate) in
  (select value ->> 0, value ->> 1 from json_each(?))`
const named = (taken: readonly Taken[]) => [
  JSON.stringify(taken.map(({ clientId, thisCopyDate }) => [clientId, thisCopyDate])),
]

/** In SQL: of the same meter, and both count from the same reading. */
const alike = (a: string, b: string) =>
  ['clientId', 'meterNo', 'preTo'].map((column) => `${a}.${column} is ${b}.${column}`).join(' and ')

/** In SQL: the meter began anew before the reading that was taken, which is one of the new meter already. */
const isSettled = `${zeroedOrChangedSql('next')}
  and old.oldTo is next.oldTo and old.newTO is next.newTO`

const unlessSettled = (column: string, settled = '') =>
  `${column} = case when ${isSettled} then '${settled}' else next.${column} end`

/** In SQL: what the reading that was taken told of the meter. */
const usage = `(old.byyl - cast(coalesce(old.waterSupplement, 0) as integer))`

/**
 * A colleague's late reading: the reader's task of the new period stands beside it, and counts from it from now on. The
 * office made that task before it knew the reading, so the water up to it would be billed twice.
 */
export const countFromTaken = (taken: readonly Taken[]): Change => ({
  sql: `update tb_task as next set preTo = old.thisTO, preCopyDate = old.thisCopyDate,
      byyl = case when next.finished is 1 then next.byyl - ${usage} else next.byyl end,
      ${unlessSettled('userState', '01:正常')},
      ${['oldTo', 'newTO', 'changewater'].map((column) => unlessSettled(column)).join()}
    from tb_task old where ${isTaken('old')} and ${alike('next', 'old')}
      and next.isupload is not 1 and next.scantime > old.scantime`,
  values: named(taken),
})

/** Why a reading stays on the phone for good. */
export const OVERTAKEN = '该表之后的抄表已上传，水量已计入其中'

/**
 * A colleague's reading of the meter, for the next period or later for the same task, has reached the server first. This
 * one would bill its water twice, or take its place.
 */
export const holdOvertaken: Change = {
  sql: `update tb_task as late set refusal = '${OVERTAKEN}' from tb_task newer
    where newer.isupload is 1 and late.finished is 1 and late.isupload is not 1 and ${alike('late', 'newer')}
      and (late.scantime < newer.scantime or late.thisCopyDate < newer.thisCopyDate
        and ${taskKeySql('tb_task', 'late')} = ${taskKeySql('tb_task', 'newer')})`,
}

/** In SQL: it may go out. */
export const isNotOvertaken = `refusal is not '${OVERTAKEN}'`
