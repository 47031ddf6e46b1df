import type { HouseholdRecord } from '@/api/households'
import { all, is, type Condition } from '@/common/sqllite_utils/condition'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { household } from '@/common/sqllite_utils/workflowRows'
import { text } from '@/common/stored'
import { storedText } from '@/platform/storage'

export type KeptHousehold = Partial<TableRow<'tb_data_list'>>

type Column = keyof typeof household

/** With the engine's word for each. */
const columns = Object.entries(household) as [Column, (typeof household)[Column]][]

/** The members of a text that holds a record; none when it doesn't. */
export function membersOf(json: unknown): Record<string, string | number | undefined> {
  try {
    return Object(JSON.parse(text(json)))
  } catch {
    return {}
  }
}

/** A household as a row of the phone. Its columns lack some members, so the whole record is kept, too. */
export const householdRow = (record: HouseholdRecord): KeptHousehold => ({
  ...Object.fromEntries(
    columns.map(([column, caption]) => [column, text(record[caption]) || null]),
  ),
  paramdata: JSON.stringify(record),
})

/** The same row as the engine would list it. */
export const householdRecord = (row: KeptHousehold): HouseholdRecord => ({
  ...membersOf(row.paramdata),
  ...Object.fromEntries(columns.map(([column, caption]) => [caption, row[column] ?? null])),
})

/** New customers have no number yet: what is known of them tells them apart. */
const described = ['cardno', 'hostusername', 'wateraddress', 'address'] as const

const description = (record: HouseholdRecord) =>
  described.map((column) => text(record[household[column]])).join(' ')

/** Names a household within its bill, to the phone's rows and to its photos. */
export const householdKey = (record: HouseholdRecord): string =>
  text(record.客户编号) || description(record)

/** The names that its row may have: the office may have given it a number since. */
export const householdKeys = (record: HouseholdRecord): string[] => [
  householdKey(record),
  description(record),
]

/** The same in SQL, about the rows of `tb_data_list` or of its alias. */
export const householdKeySql = (alias = 'tb_data_list') =>
  `coalesce(nullif(${alias}.clientno, ''), ${described
    .map((column) => `coalesce(${alias}.${column}, '')`)
    .join(` || ' ' || `)})`

/** A user's row of a household. */
export const isHousehold = (
  billno: string,
  record: HouseholdRecord,
  userno = storedText('userno'),
): Required<Condition> =>
  all(is('billno', billno), is('userno', userno), {
    sql: `${householdKeySql()} in (?, ?)`,
    values: householdKeys(record),
  })
