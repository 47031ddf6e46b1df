import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import type { Ask, List } from './list'
import { all, contains, type Condition } from '@/common/sqllite_utils/condition'
import { ownRows, type Reach } from '@/common/tasks'

/** A row has the columns that its list names. */
export type ListRow<T extends TableName = 'tb_task'> = Partial<TableRow<T>>

export interface TableTab {
  rows: Condition
  /** Where a search looks, when it isn't among the tab's rows. */
  searched?: Condition
}

type Finds<Name extends string> = Record<Name, (text: string, tab: number) => Condition>

export interface TableRows<T extends TableName, Found extends string = string> {
  table: T
  /** Without them a row has all of its table's. */
  columns?: readonly (keyof TableRow<T> & string)[]
  tabs: readonly TableTab[]
  order?(tab: number): string
  /** Whose tasks are listed, where that isn't the table's rule. */
  reach?(): Reach
  /** A search field is a column that holds the text, unless it finds its rows in its own way. */
  finds?: Finds<Found>
}

/** The part of a list that reads a table of the phone. Of tasks it shows those that the user works with. */
export function fromTable<T extends TableName, Found extends string = never>({
  table,
  columns,
  tabs,
  order,
  finds,
  reach,
}: TableRows<T, Found>): Pick<
  List<ListRow<T>, (keyof TableRow<T> & string) | Found>,
  'load' | 'counts' | 'readsAhead'
> {
  const ownWays: Partial<Finds<string>> = finds ?? {}
  const selected = columns?.map((column) => `"${column}"`).join(', ') ?? '*'

  function wanted({ tab, searched }: Ask): Required<Condition> {
    const { rows, searched: elsewhere } = tabs[tab]
    const found = Object.entries(searched ?? {}).map(([column, text = '']) =>
      (ownWays[column] ?? ((text) => contains(column, text)))(text, tab),
    )
    return all((searched && elsewhere) || rows, ownRows(table, reach?.()), ...found)
  }

  return {
    readsAhead: tabs.length > 1,

    async load(ask) {
      const { page, size, tab } = ask
      const { sql, values } = wanted(ask)
      const limits = size === Infinity ? [-1, 0] : [size + 1, size * (page - 1)]
      const rows = await selectSql<ListRow<T>>(
        `select ${selected} from "${table}" where ${sql}
          order by ${order?.(tab) ?? 'rowid'} limit ? offset ?`,
        'smartphone',
        [...values, ...limits],
      )
      // The row beyond the limit only tells that there are more.
      const says = rows.length ? '' : '暂无数据！'
      return { rows: rows.slice(0, size), ended: rows.length <= size, says }
    },

    async counts() {
      const counted = tabs.map(({ rows }) => all(rows, ownRows(table, reach?.())))
      const counts = counted.map(
        ({ sql }, at) => `(select count(*) from "${table}" where ${sql}) as "${at}"`,
      )
      const [row] = await selectSql<Record<string, number>>(
        `select ${counts.join(', ')}`,
        'smartphone',
        counted.flatMap(({ values }) => values),
      )
      return tabs.map((_, at) => row[at])
    },
  }
}
