import type { ReadingTable } from '@/features/reading'
import { getCopyMeterNums } from '@/api/copy'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isOk } from '@/http/mis'
import { ownTasks, UNSENT } from '../unsent'

export interface TaskCounts {
  read: number
  unread: number
  /** Of those read. */
  sent: number
  waiting: number
  total: number
}

/** How far the tasks of a table are; `own` counts only those of the signed-in reader. */
export async function countTasks(table: ReadingTable, { own = false } = {}): Promise<TaskCounts> {
  const { sql, values } = ownTasks(own)
  const [counts] = await selectSql<TaskCounts>(
    `select count(case when finished is 1 then 1 end) read,
      count(case when finished is 0 then 1 end) unread,
      count(case when finished is 1 and isupload is 1 then 1 end) sent,
      count(case when ${UNSENT} then 1 end) waiting,
      count(case when finished is not 2 then 1 end) total
    from ${table} where ${sql}`,
    'smartphone',
    values,
  )
  return counts
}

export interface BookUsage {
  sheetNo: string
  usage: number
}

/** What the readings that wait to be sent add up to, book by book. */
export function usageOfBooks(): Promise<BookUsage[]> {
  return selectSql<BookUsage>(
    `select sheetNo, sum(byyl) usage from tb_task where ${UNSENT} group by sheetNo order by sheetNo`,
  )
}

/** How many customers the reader has to read this month, as the server counts; 0 when it doesn't say. */
export async function dueThisMonth(): Promise<number> {
  try {
    const reply = await getCopyMeterNums()
    return (isOk(reply) && reply.data?.[0]?.totalNum) || 0
  } catch {
    return 0
  }
}
