import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { ownRows } from '@/common/tasks'
import type { List, Searched } from './list'

/** Tasks that belong together: those of a book, of a community. */
export interface Group {
  key: string
  name: string | null
  count: number
  /** Those that aren't finished. */
  open: number
}

type Column = { [T in TableName]: keyof TableRow<T> & string }[TableName]

export interface TableGroups<Row extends Group, Name extends string> {
  table: TableName
  /** The column that they share. */
  by: Column
  /** The column with the group's name; some rows may lack it. */
  name: Column
  /** Which rows are counted, without a search and with one. */
  rows?(searched?: Searched<Name>): Condition
  /** What else is told of a group, in SQL over its rows. */
  sums: Record<Exclude<keyof Row, keyof Group> & string, string>
}

/** The part of a list that shows the rows of a table in groups. */
export const fromGroups = <Row extends Group = Group, Name extends string = string>({
  table,
  by,
  name,
  rows = () => ({ sql: 'true' }),
  sums,
}: TableGroups<Row, Name>): Pick<List<Row, Name>, 'load'> => ({
  async load({ searched }) {
    const { sql, values } = all(`"${by}" is not null`, rows(searched), ownRows(table))
    const also = Object.entries<string>(sums).map(([sum, told]) => `, ${told} as "${sum}"`)
    const found = await selectSql<Row>(
      `select "${by}" as key, max(nullif(nullif("${name}", 'undefined'), 'null')) as name,
        count(*) as count, total(finished is not 1) as open ${also.join('')}
        from "${table}" where ${sql} group by "${by}" order by "${by}"`,
      'smartphone',
      values,
    )
    return { rows: found }
  },
})
