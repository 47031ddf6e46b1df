/*
 * Builds the SQL for a task list: rowsQuery for one part of a tab's rows, with or without a
 * search, and countsQuery for the counts of its tabs. Typed text and limits travel as values,
 * while columns, conditions and orders from the list's definition go into the SQL as they stand.
 */
import type { TableName } from '@/common/sqllite_utils/schema'
import type { Condition, ListTab, SearchField, TaskList } from './taskList'

export interface Search {
  field: SearchField
  text: string
}

/** The column holds the text, whatever signs that has. */
export const contains = (column: string, text: string): Condition => ({
  sql: `"${column}" like ? escape '\\'`,
  values: [`%${text.replace(/[\\%_]/g, '\\$&')}%`],
})

function matching({ field, text }: Search, tab: ListTab): Condition {
  return field.exact && !tab.contains
    ? { sql: `"${field.column}" = ?`, values: [text] }
    : contains(field.column, text)
}

/**
 * The brackets keep an "or" inside one condition from reaching into the next. Values follow the
 * order of the conditions, as their marks do.
 */
const all = (...conditions: Condition[]): Required<Condition> => ({
  sql: conditions.map(({ sql }) => `(${sql})`).join(' and '),
  values: conditions.flatMap(({ values = [] }) => values),
})

/** The rows of a tab, or those of a search on it. */
export function rowsQuery<T extends TableName>(
  list: TaskList<T>,
  scope: Condition,
  tab: ListTab,
  search: Search | undefined,
  { limit, offset }: { limit: number; offset: number },
): Required<Condition> {
  const shown = (search && tab.searched) ?? tab.rows ?? 'true'
  const where = all(scope, { sql: shown }, ...(search ? [matching(search, tab)] : []))
  const columns = list.columns.map((column) => `"${column}"`).join(', ')
  // SQLite takes a negative limit as no limit.
  return {
    sql: `select ${columns} from "${list.table}" where ${where.sql}
      order by ${tab.order?.() ?? 'copyNo'} limit ? offset ?`,
    values: [...where.values, limit === Infinity ? -1 : limit, offset],
  }
}

/** One row with a count for each tab, named by its place. */
export function countsQuery<T extends TableName>(
  list: TaskList<T>,
  scope: Condition,
): Required<Condition> {
  // total gives 0 when no row is in scope, where sum would give null.
  const counts = list.tabs.map(({ rows = 'true' }, at) => `total(${rows}) as "${at}"`)
  return {
    sql: `select ${counts.join(', ')} from "${list.table}" where ${scope.sql}`,
    values: [...(scope.values ?? [])],
  }
}
