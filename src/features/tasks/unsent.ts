import type { Condition } from '@/common/sqllite_utils/condition'
import { ownReadingsOnly } from '@/config/thisArea'
import { storedText } from '@/platform/storage'

/** In SQL: the task is done and the server hasn't taken it yet. Never NULL, so "not" can stand before it. */
export const UNSENT = '(finished is 1 and isupload is not 1)'

/** The tasks of the signed-in reader, where readers share a phone. Without a name a task is anybody's. */
export const ownTasks = (
  only = ownReadingsOnly(),
  owner: 'copyUser' | 'userNo' = 'copyUser',
): Required<Condition> =>
  only
    ? {
        sql: `coalesce(${owner}, '') in (?, '', 'undefined', 'null')`,
        values: [storedText('userno')],
      }
    : { sql: 'true', values: [] }
