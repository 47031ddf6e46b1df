import { findEntry, spellOut, type Coded } from '@/common/dictionary'
import { flag, isSet, number, text } from '@/common/stored'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { storedText } from '@/platform/storage'
import type { SqlValue } from '@/platform/database'

export type { ReadingTable } from '@/common/tasks'

export type ReadingColumn = (keyof TableRow<'tb_task'> | 'extendId') & string

/** A customer's row as the database gave it. `rowid` leads back to it without a search through the table. */
export type TaskRow = Partial<Record<ReadingColumn, SqlValue>> & { rowid: number }

/** The usage of a reading that was saved. */
export const savedUsage = ({ finished, byyl }: Partial<TaskRow>) =>
  flag(finished) && isSet(byyl) ? number(byyl) : undefined

/** The colleague whose unsent reading this is; '' for the reader's own. Only he may change it. */
export function colleagueOf({ finished, isupload, copyUser }: Partial<TaskRow>): string {
  const waits = flag(finished) && !flag(isupload)
  return waits && text(copyUser) !== storedText('userno') ? text(copyUser) : ''
}

/** The server has the reading. */
export const isSent = ({ finished, isupload }: Partial<TaskRow>) => flag(finished) && flag(isupload)

/** The user can't change the reading any more, or never could. */
export const isSettled = (row: Partial<TaskRow>) => isSent(row) || colleagueOf(row) !== ''

const none: readonly Coded[] = []

/** The dictionary's kinds that reading screens work with, before they are read. */
export const noCodes = {
  waterstatus: none,
  /** The water states in which a reading is estimated. */
  waterstatusgc: none,
  watertype: none,
  cardstatus: none,
  checkManner: none,
  cardlocation: none,
}
export type CodeBook = typeof noCodes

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
    sbwz: findEntry(row.sbwz, codes.cardlocation)?.pav ?? row.sbwz,
    gcbeizhu: findEntry(row.gcbeizhu, codes.waterstatus)?.pav ?? row.gcbeizhu,
  }
}

type Names = 'clientId' | 'sheetNo' | 'copyId' | 'extendId' | 'meterNo'

/** How a page's address names a task. A customer may have several; where the server gave no id, the meter tells. */
export const taskQuery = (row: Partial<Record<Names, SqlValue>>) => ({
  clientId: text(row.clientId),
  sheetNo: text(row.sheetNo),
  copyId: text(row.copyId),
  extendId: text(row.extendId),
  meterNo: text(row.meterNo),
})

/** What a list hands over when it opens a reading page. */
export interface ReadingQuery {
  clientId?: string
  sheetNo?: string
  copyId?: string
  extendId?: string
  meterNo?: string
  /** 2 = the list was in the order of the previous readings' dates. */
  selectType?: string
  /** The list's tab: 未抄, 已抄, 全部 and the like. */
  tabtext?: string
  sorting?: string
}
