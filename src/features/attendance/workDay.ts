import { insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { storedText } from '@/platform/storage'

export type SignRecord = Pick<TableRow<'Signin'>, 'time'>

export type SignType = '签到' | '签退'

/** How far a day of work is. */
export interface WorkDay {
  morning?: SignRecord
  evening?: SignRecord
  /** What comes next; nothing when the day is complete. */
  next?: SignType
}

export function workDay(records: readonly SignRecord[]): WorkDay {
  // Of more than two it can't be told which ones count.
  const [morning, evening] = records.length > 2 ? [] : records
  return { morning, evening, next: (['签到', '签退'] as const)[records.length] }
}

/** A user's records of a day ("2024-01-05"): a phone may go from hand to hand. */
export const recordsOf = (day: string, userno = storedText('userno')): Promise<SignRecord[]> =>
  selectSql<SignRecord>(
    'select time from Signin where userno = ? and instr(time, ?) order by rowid',
    undefined,
    [userno, day],
  )

/** A tap on the clock, with the record that the phone keeps once the server has it. */
export interface Tap {
  signType: SignType
  record: Record<keyof TableRow<'Signin'>, string>
}

/** Keeps one record of each kind: if a late answer brought a second clock-in, it would pass for the end of the day. */
export async function keepRecord({ signType, record }: Tap): Promise<void> {
  const { next } = workDay(await recordsOf(record.time.slice(0, 10), record.userno))
  if (next === signType) await insertSql('Signin', Object.keys(record).join(','), [record])
}
