import type { Condition } from '@/common/sqllite_utils/condition'
import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import type { Photographed } from './belonging'
import { keepForPage } from './photoName'
import type { PhotoKind } from './photoKinds'

export type PhotoRecord = TableRow<'pht_record'>

export interface PhotoOwner extends Photographed {
  kind: PhotoKind
  /** The customer in the photo's name, where a meter task keeps it; null when the name tells nobody. */
  account?: string | null
  /** The task table that the user works on, where the task isn't known; `tb_task` when not given. */
  table?: TableName
  /**
   * When the task's own list takes the name: at once while the task is unsent, only once the task is
   * done, or never, because the page writes the list itself.
   */
  listed?: 'at once' | 'when done' | 'never'
}

/** In SQL, with the name and the path as its values: the record of one photo. */
export const thisPhoto = 'iname is ? and ipath is ?'

type Kept = 'pht_record' | 'pht_record_billno'

/** Takes photos off the record, and gives what puts them back: as they were, and in their places. */
export async function unrecorded(
  table: Kept,
  { sql, values }: Condition,
  also: readonly Change[] = [],
): Promise<Change[]> {
  const rows = await selectSql<{ rowid: number; ipath: string }>(
    `select rowid, * from ${table} where ${sql}`,
    'smartphone',
    values,
  )
  for (const { ipath } of rows) keepForPage(ipath) // until nobody wants the photo back
  await together([{ sql: `delete from ${table} where ${sql}`, values }, ...also])
  return rows.flatMap(({ rowid, ...row }) => {
    const known = Object.entries(row).filter(([, value]) => value !== null)
    return [
      { insert: table, columns: known.map(([column]) => column).join(), rows: [row] },
      {
        // Another photo may have been given the number meanwhile.
        sql: `update ${table} set rowid = ?1 where ipath = ?2
          and not exists (select 1 from ${table} where rowid = ?1)`,
        values: [rowid, row.ipath],
      },
    ]
  })
}
