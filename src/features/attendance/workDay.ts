import { selectSql } from '@/common/sqllite_utils/sqlutil'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { storedText } from '@/platform/storage'

export type SignRecord = Pick<TableRow<'Signin'>, 'time'>

/** How far a day of work is. */
export interface WorkDay {
  morning?: SignRecord
  evening?: SignRecord
  /** What comes next; nothing when the day is complete. */
  next?: '签到' | '签退'
}

export function workDay(records: readonly SignRecord[]): WorkDay {
  // Of more than two it can't be told which ones count.
  const [morning, evening] = records.length > 2 ? [] : records
  return { morning, evening, next: (['签到', '签退'] as const)[records.length] }
}

/** The signed-in user's records of a day ("2024-01-05"): a phone may go from hand to hand. */
export const recordsOf = (day: string): Promise<SignRecord[]> =>
  selectSql<SignRecord>(
    'select time from Signin where userno = ? and instr(time, ?) order by rowid',
    undefined,
    [storedText('userno'), day],
  )
