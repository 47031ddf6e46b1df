/*
 * Gathers what estimateFee needs from the local database and leaves the arithmetic to it. The row
 * order of the queries is part of the result: the first task row is the one used, the later of two
 * price rows wins, and tiers are used up in the order in which they arrive.
 */
import type { selectSql } from '@/common/sqllite_utils/sqlutil'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { flag } from '@/common/stored'
import { isTask, isTaskTable } from '@/common/tasks'
import {
  estimateFee,
  type feeEstimate,
  type FeeReduction,
  type FeeTask,
  type PriceRow,
  type QuotaRow,
  type ShareRow,
} from './estimateFee'

export type { BlendItem, feeEstimate } from './estimateFee'

/**
 * Estimates the fee of a customer's usage from the fee parameters that are on the phone. Of a customer with several
 * meters `task` tells which.
 */
export async function getFeeList(
  database: { selectSql: typeof selectSql },
  table: TableName,
  clientId: string,
  used: number,
  noSewage?: string | number,
  task?: FeeReduction & { [Column in keyof TableRow<'tb_task'>]?: unknown },
): Promise<feeEstimate> {
  // Used for sorting, not filtering: the matching task comes first, and if none matches, the
  // customer's earliest row still serves. With 'null' the rowid alone decides.
  const which = task && isTaskTable(table) ? isTask(table, task) : { sql: 'null', values: [] }
  const select = <R>(sql: string, ...values: unknown[]) =>
    database.selectSql<R>(sql, 'smartphone', values)
  // The reads don't depend on each other; if one fails, the whole estimate rejects. In the task
  // query clientId must be bound before the values of `which`, as its placeholder comes first.
  const [tasks, prices, shares, quotas, codes] = await Promise.all([
    select<FeeTask>(
      `select preCopyDate, sfhh, sfjt, waterType, userState from "${table}" where clientId = ?
        order by ${which.sql} desc, rowid`,
      clientId,
      ...which.values,
    ),
    select<PriceRow>(
      `select pam code, pav part, pan price from tb_task_ysxx where xm = '单价组成' order by rowid`,
    ),
    select<ShareRow>(
      `select s.rwid, s.pav code, s.pan percent,
        (select pav from tb_datatype where xm = '用水类别' and pam = s.pav) name
      from tb_task_ysxx s where s.xm = '子表信息' and s.pam = ? and name is not null
        and exists (select 1 from tb_datatype where xm = '水费单价' and pam = s.pav)
      order by s.rowid`,
      clientId,
    ),
    select<QuotaRow>(
      `select distinct pav tierKey, pan remaining from tb_task_ysxx
      where xm = '指标剩余量' and pam = ? order by pav`,
      clientId,
    ),
    select<{ pam: string }>(`select distinct pam from tb_datatype where xm = '水费单价'`),
  ])
  // A customer without a row gets blank fields, which match no price code, so the amount reads
  // "NaN" instead of throwing.
  return estimateFee(
    tasks[0] ?? { preCopyDate: '', sfhh: '', sfjt: '', waterType: '', userState: '' },
    { prices, shares, quotas, priceCodes: codes.map((row) => row.pam) },
    used,
    { today: new Date(), noSewage: flag(noSewage), reduction: task },
  )
}
