import type { Condition } from '@/common/sqllite_utils/condition'
import { storage, storedText } from '@/platform/storage'

const KEY = 'readingPeriod'

/** The period of the reading tasks that arrived last, also of those that couldn't be stored. */
export const noteReadingPeriod = (scantime: string): void => void storage.remember(KEY, scantime)

/** In SQL: the reading task is of another period. */
export const ofOtherPeriod = (scantime: string): Required<Condition> => ({
  sql: `coalesce(scantime, 'undefined') <> ?`,
  values: [scantime],
})

/** The office has opened a new period since this one was read. */
export const isOfLastPeriod = ({ scantime }: { scantime?: unknown }): boolean =>
  storedText(KEY) !== '' && String(scantime ?? undefined) !== storedText(KEY)
