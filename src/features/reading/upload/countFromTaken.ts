import type { Change } from '@/common/sqllite_utils/sqlutil'
import type { TaskRow } from '../row'

/** In SQL: the meter began anew before the reading that was taken, which is one of the new meter already. */
const isSettled = `(next.userState like '%归零%' or next.userState like '%换表%')
  and old.oldTo is next.oldTo and old.newTO is next.newTO`

const unlessSettled = (column: string, settled = '') =>
  `${column} = case when ${isSettled} then '${settled}' else next.${column} end`

/** In SQL: what the reading that was taken told of the meter. */
const taken = `(old.byyl - cast(coalesce(old.waterSupplement, 0) as integer))`

/**
 * A colleague's late reading: the reader's task of the new period stands beside it, and counts from it from now on. The
 * office made that task before it knew the reading, so the water up to it would be billed twice.
 */
export const countFromTaken = ({
  clientId,
  thisCopyDate,
}: Pick<TaskRow, 'clientId' | 'thisCopyDate'>): Change => ({
  sql: `update tb_task as next set preTo = old.thisTO, preCopyDate = old.thisCopyDate,
      byyl = case when next.finished is 1 then next.byyl - ${taken} else next.byyl end,
      ${unlessSettled('userState', '01:正常')},
      ${['oldTo', 'newTO', 'changewater'].map((column) => unlessSettled(column)).join()}
    from tb_task old where old.clientId = ? and old.thisCopyDate is ? and old.isupload is 1
      and next.clientId = old.clientId and next.meterNo is old.meterNo and next.preTo is old.preTo
      and next.isupload is not 1 and next.scantime > old.scantime`,
  values: [clientId, thisCopyDate],
})
