import { draftOf, draftsBeginning } from '@/common/drafts'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import { flag, number, text } from '@/common/stored'
import { isOwn, ownTasks, taskKey, taskKeySql, UNSENT } from '@/common/tasks'
import { onlyFrom, type Outbox, type Sent } from '@/engines/outbox'
import { storedText } from '@/platform/storage'
import type { ReadingTable, TaskRow } from '../row'

// A reader types and is called away. What he typed waits in a draft until he saves it or drops it.

const PREFIX = 'typed '

/** What a reader has typed for a task and not saved. A new period is another task. */
export const typedDraft = <V extends object>(table: ReadingTable, row: Partial<TaskRow>) =>
  draftOf<V>(PREFIX + taskKey(table, row))

const figures = { thisTO: '本期行至', waterSupplement: '补充水量', extrateFee: '管网维修费' }
type Figure = keyof typeof figures
type Typed = Partial<Record<Figure, string>>

/** A figure that isn't what would be sent: 本期行至 475. */
export interface UnsavedFigure {
  label: string
  typed: string
  /** What was saved before. */
  saved: string
}

function firstUnsaved(row: Partial<TaskRow>, typed: Typed): UnsavedFigure | undefined {
  const isUnsaved = (figure: Figure) => {
    // Nothing else would be sent without a reading.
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
export function unsavedFigure(
  table: ReadingTable,
  row: Partial<TaskRow>,
): UnsavedFigure | undefined {
  const typed = !flag(row.isupload) && typedDraft<Typed>(table, row).answers()
  return typed ? firstUnsaved(row, typed) : undefined
}

type Unsaved = UnsavedFigure & { row: Partial<TableRow<'tb_task'>> & { rowid: number } }

/** All tasks with such a figure, the user's own or those of a colleague. */
export async function unsavedFigures(
  table: ReadingTable,
  only: Condition | string = 'isupload is not 1',
  user = storedText('userno'),
): Promise<Unsaved[]> {
  const drafts = draftsBeginning<Typed>(`${PREFIX}${table}|`, user)
  if (!drafts.size) return []
  const names = JSON.stringify([...drafts.keys()].map((id) => id.slice(PREFIX.length)))
  const typed = { sql: `${taskKeySql(table)} in (select value from json_each(?))`, values: [names] }
  const { sql, values } = all(only, typed)
  const rows = await selectSql<Unsaved['row']>(
    `select rowid, * from ${table} where ${sql} order by rowid`,
    'smartphone',
    values,
  )
  return rows.flatMap((row) => {
    const figure = firstUnsaved(row, drafts.get(PREFIX + taskKey(table, row))!)
    return figure ? { row, ...figure } : []
  })
}

/** Saved readings over which those who made them have typed other figures. */
async function corrected(table: ReadingTable, only: Condition) {
  const waiting = all(only, UNSENT, ownTasks(table))
  const makers = await selectSql<{ copyUser: unknown }>(
    `select distinct copyUser from ${table} where ${waiting.sql}`,
    'smartphone',
    waiting.values,
  )
  const people = [...new Set(makers.map(({ copyUser }) => text(copyUser) || storedText('userno')))]
  const found = await Promise.all(
    people.map(async (maker) => {
      const figures = await unsavedFigures(table, all(waiting, isOwn('copyUser', maker)), maker)
      return figures.map((figure) => ({ ...figure, maker }))
    }),
  )
  return found.flat()
}

/** Sends no reading over which its reader has typed another figure: that would be lost, and the wrong one billed. */
export const withoutCorrected =
  (table: ReadingTable, send: Outbox['send']): Outbox['send'] =>
  async (only = { sql: 'true' }, reached) => {
    const held = await corrected(table, only).catch(() => [])
    if (!held.length) return send(only, reached)
    const rowids = JSON.stringify(held.map(({ row }) => row.rowid))
    const others = { sql: 'rowid not in (select value from json_each(?))', values: [rowids] }
    const sent = await send(all(only, others), reached)
    const own = held.filter(({ maker }) => maker === storedText('userno'))
    const theirs = held.filter((each) => !own.includes(each))
    await together(theirs.map(({ row, maker }) => leaveTo(maker, table, row))).catch(() => {})
    return {
      ...sent,
      left: [...sent.left, ...own.map(leftFor)],
      awaited: [...new Set([...sent.awaited, ...theirs.map(({ maker }) => maker)])],
    }
  }

/** As if the server had asked for himself: it forbids nobody else the next download. */
const leaveTo = (maker: string, table: ReadingTable, { rowid }: Unsaved['row']): Change => ({
  sql: `update ${table} set refusal = ? where rowid = ? and refusal is null and ${UNSENT}`,
  values: [onlyFrom(maker), rowid],
})

const leftFor = ({ row, label, typed }: Unsaved): Sent['left'][number] => ({
  rowid: row.rowid,
  name: text(row.clientId),
  reason: `录入的${label}${typed}尚未保存`,
})
