import { draftOf, draftsBeginning, draftUsers, renewDrafts } from '@/common/drafts'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, number, text } from '@/common/stored'
import { storedText } from '@/platform/storage'
import { isOwn } from './owners'
import { readingTables, taskKey, taskKeySql, type ReadingTable, type TaskLike } from './taskTables'

type TaskRow = TaskLike<'tb_task'>

// A reader types and is called away. What he typed waits in a draft until he saves it or drops it.

const PREFIX = 'typed '

/** What a reader has typed for a task and not saved. A new period is another task. */
export const typedDraft = <V extends object>(table: ReadingTable, row: TaskRow) =>
  draftOf<V>(PREFIX + taskKey(table, row))

const figures = { thisTO: '本期行至', waterSupplement: '补充水量', extrateFee: '管网维修费' }
type Figure = keyof typeof figures
type Typed = Partial<Record<Figure | 'page', string>>

/** A typed figure that isn't the saved one, which would be sent: 本期行至 475. */
export interface UnsavedFigure {
  label: string
  typed: string
  /** What was saved before. */
  saved: string
}

function firstUnsaved(row: TaskRow, typed: Typed): UnsavedFigure | undefined {
  const isUnsaved = (figure: Figure) => {
    // As long as no reading is saved, only a typed reading is missed: without one nothing would be sent.
    if (!flag(row.finished)) return figure === 'thisTO' && Boolean(typed.thisTO)
    return typed[figure] !== undefined && number(typed[figure]) !== number(row[figure])
  }
  const found = (Object.keys(figures) as Figure[]).find(isUnsaved)
  return (
    found && {
      label: figures[found],
      typed: typed[found] || (found === 'thisTO' ? '已清空' : '0'),
      saved: flag(row.finished) ? text(row[found]) || '0' : '',
    }
  )
}

/** What the reader has typed for the task and not saved. */
export function unsavedFigure(table: ReadingTable, row: TaskRow): UnsavedFigure | undefined {
  const typed = !flag(row.isupload) && typedDraft<Typed>(table, row).answers()
  return typed ? firstUnsaved(row, typed) : undefined
}

export interface Unsaved extends UnsavedFigure {
  table: ReadingTable
  row: Partial<TableRow<'tb_task'>> & { rowid: number }
  /** Who has typed it. */
  maker: string
  /** On which it was typed. Earlier versions didn't note it. */
  page?: string
}

/** All tasks with such a figure, the user's own or those of a colleague, also where the server has the reading by now. */
export async function unsavedFigures(
  table: ReadingTable,
  only: Condition | string = 'true',
  user = storedText('userno'),
): Promise<Unsaved[]> {
  const drafts = draftsBeginning<Typed>(`${PREFIX}${table}|`, user)
  if (!drafts.size) return []
  const names = JSON.stringify([...drafts.keys()].map((id) => id.slice(PREFIX.length)))
  const typed = { sql: `${taskKeySql(table)} in (select value from json_each(?))`, values: [names] }
  const { sql, values } = all(only, typed)
  const own = isOwn('copyUser', user)
  const rows = await selectSql<Unsaved['row'] & { own: number }>(
    `select rowid, *, ${own.sql} own from ${table} where ${sql} order by rowid`,
    'smartphone',
    [...own.values, ...values],
  )
  // A colleague may have the same task in a row of his own: there nothing was typed.
  const ownTasks = new Set(rows.filter(({ own }) => own).map((row) => taskKey(table, row)))
  return rows.flatMap(({ own, ...row }) => {
    if (!own && ownTasks.has(taskKey(table, row))) return []
    const typed = drafts.get(PREFIX + taskKey(table, row))!
    const figure = firstUnsaved(row, typed)
    return figure ? { table, row, maker: user, page: typed.page, ...figure } : []
  })
}

/**
 * All that the user has typed and not saved, whatever the reading is for. The home tab asks each day. That keeps also his
 * colleagues' figures as long as their tasks are on the phone: without them the saved ones would be billed.
 */
export async function allUnsaved(): Promise<Unsaved[]> {
  const user = storedText('userno')
  const found = (await Promise.all(readingTables.map(everybodysUnsaved))).flat()
  renewDrafts(found.map(({ table, row, maker }) => ({ id: PREFIX + taskKey(table, row), maker })))
  return found.filter(({ maker }) => maker === user)
}

/** What anybody has typed on this phone and not saved. */
export const everybodysUnsaved = async (table: ReadingTable): Promise<Unsaved[]> =>
  (await Promise.all(draftUsers().map((user) => unsavedFigures(table, undefined, user)))).flat()
