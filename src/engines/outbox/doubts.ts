import type { TableName } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'
import { storage } from '@/platform/storage'

/** Asked before something goes out that may have arrived already. */
export const SEND_AGAIN = '上次提交结果不明，可能已经成功。仍要再次提交吗？'

interface SentRow {
  rowid: number
  name: unknown
}

const KEY = 'unansweredRows'

/**
 * Rows of a table that went to the server without a clear answer: it may have more than the phone knows. They are
 * noted before they leave, for the app may be closed while they are on their way.
 */
export function doubtsOf(table: TableName) {
  // Another row may get the number of one that is gone.
  const key = ({ rowid, name }: SentRow) => `${table} ${rowid} ${text(name)}`
  const noted = () => storage.get<string[]>(KEY) ?? []

  function change(rows: readonly SentRow[], doubtful: boolean) {
    const changed = new Set(rows.map(key))
    const others = noted().filter((each) => !changed.has(each))
    const doubts = doubtful ? [...others, ...changed] : others
    storage.remember(KEY, doubts.length ? doubts : undefined)
  }

  return {
    current() {
      const doubts = new Set(noted())
      return (row: SentRow) => doubts.has(key(row))
    },
    /** The place of a row among them, in the order in which they were last sent; 0 for one that isn't in doubt. */
    order() {
      const places = new Map(noted().map((each, at) => [each, at + 1]))
      return (row: SentRow) => places.get(key(row)) ?? 0
    },
    raise: (rows: readonly SentRow[]) => change(rows, true),
    settle: (rows: readonly SentRow[]) => change(rows, false),
  }
}
