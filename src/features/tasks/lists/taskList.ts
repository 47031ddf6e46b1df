import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import type { CardContent } from './card'

/** A condition in SQL with the values for its marks. */
export interface Condition {
  sql: string
  values?: readonly unknown[]
}

/** A row on the screen: it has the columns that its list names. */
export type ListRow<T extends TableName = 'tb_task'> = Partial<TableRow<T>>

export interface SearchField {
  label: string
  column: string
  /** The whole value must be the same; else it must contain the text. */
  exact?: boolean
  numeric?: boolean
}

export interface ListTab {
  /** Its count follows. A tab without a title is reached by swiping. */
  title?: string
  /** The reading screens step through the tab's customers by this name. */
  tabtext: string
  /** In SQL, as the other conditions: the rows on the tab. A tab without them waits for a search. */
  rows?: string
  /** Where a search looks, when it isn't among the tab's rows. */
  searched?: string
  /** Even fields that are exact elsewhere need only contain the text here. */
  contains?: boolean
  /** In place of the order in the book. */
  order?(): string
}

/** A list of tasks of one table: everything in which the lists differ. */
export interface TaskList<T extends TableName = 'tb_task'> {
  table: T
  columns: readonly (keyof TableRow<T> & string)[]
  card(row: ListRow<T>): CardContent
  tabs: readonly ListTab[]
  fields: readonly SearchField[]
  /** Searching without a condition shows all rows again, or is refused. */
  emptySearch: 'all rows' | 'refused'
  /** What was searched for is looked for on every tab, until the field is emptied. */
  searchStays?: boolean
  /** How many rows at first, and how the next ones come: in the same list or in its place. */
  size: number
  more: 'scrolling' | 'button' | 'pages'
  /** The tabs that are read again when the page is shown again. */
  refreshed: 'all' | 'first' | 'none'
  /** The captions tell how many rows there are. */
  counted: boolean
}
