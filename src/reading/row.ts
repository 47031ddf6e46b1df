import { coded } from '@/common/coded'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { isSet, text } from '@/common/stored'
import type { SqlValue } from '@/platform/database'

/** The tables that a reading can be taken into: the month's tasks, reviews and readings to take again. */
export type ReadingTable = 'tb_task' | 'tb_task_fh' | 'tb_task_fc'

export type ReadingColumn = (keyof TableRow<'tb_task'> | 'extendId') & string

/** A customer's row as the database gave it. `rowid` leads back to it without a search through the table. */
export type TaskRow = Partial<Record<ReadingColumn, SqlValue>> & { rowid: number }

/** A dictionary entry: code and name. */
export interface DictionaryEntry {
  pam: string
  pav: string
}

export interface CodeBook {
  waterstatus: readonly DictionaryEntry[]
  watertype: readonly DictionaryEntry[]
  cardstatus: readonly DictionaryEntry[]
}

/** A code, a name or "code:name" becomes "code:name"; what no entry knows stays as it is. */
export function spellOut(stored: unknown, entries: readonly DictionaryEntry[]): string {
  const value = text(stored)
  if (!value || value.includes(':')) return value
  // An integer column gives the code "05" back as 5.
  const sameCode = (code: string) =>
    code === value || (isSet(code) && /^\d+$/.test(value) && Number(code) === Number(value))
  const entry = entries.find(({ pam }) => sameCode(pam)) ?? entries.find(({ pav }) => pav === value)
  return entry ? coded(entry.pam, entry.pav) : value
}

/**
 * The row with its coded columns spelled out, so that rules can look for a word such as 估抄 whichever form
 * the download or a change on site left behind. It is for reading only: what is stored keeps its form.
 */
export function readable(row: TaskRow, codes: CodeBook): TaskRow {
  return {
    ...row,
    waterState: spellOut(row.waterState, codes.waterstatus),
    waterType: spellOut(row.waterType, codes.watertype),
    userState: spellOut(row.userState, codes.cardstatus),
  }
}
