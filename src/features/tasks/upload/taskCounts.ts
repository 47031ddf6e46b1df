import type { ReadingTable } from '@/features/reading'
import { getCopyMeterNums } from '@/api/copy'
import { all } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isOk } from '@/http/mis'
import { ownTasks, UNSENT } from '@/common/tasks'

export interface TaskCounts {
  read: number
  unread: number
  /** Of those read. */
  sent: number
  waiting: number
  total: number
}

/** How far the tasks of a table are that the user works with. */
export async function countTasks(table: ReadingTable): Promise<TaskCounts> {
  const { sql, values } = ownTasks(table)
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
  const { sql, values } = all(UNSENT, ownTasks('tb_task'))
  return selectSql<BookUsage>(
    `select sheetNo, sum(byyl) usage from tb_task where ${sql} group by sheetNo order by sheetNo`,
    'smartphone',
    values,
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
