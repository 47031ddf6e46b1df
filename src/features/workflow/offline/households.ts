import type { HouseholdRecord } from '@/api/households'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { household } from '@/common/sqllite_utils/workflowRows'
import { text } from '@/common/stored'

export type KeptHousehold = Partial<TableRow<'tb_data_list'>>

/** With the engine's word for each. */
const columns = Object.entries(household) as [keyof typeof household, string][]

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
  ...Object.fromEntries(columns.map(([column, caption]) => [column, record[caption] ?? null])),
  paramdata: JSON.stringify(record),
})

/** The same row as the engine would list it. */
export const householdRecord = (row: KeptHousehold): HouseholdRecord => ({
  ...membersOf(row.paramdata),
  ...Object.fromEntries(columns.map(([column, caption]) => [caption, row[column] ?? null])),
})
