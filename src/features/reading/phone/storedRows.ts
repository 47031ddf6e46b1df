import { ofCustomer, ofTask, photographed, photosFollow } from '@/common/photos'
import type { Condition } from '@/common/sqllite_utils/condition'
import { selectSql, together, updateSql, type Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import {
  isOwn,
  justDone,
  ownTasks,
  reachOf,
  taskKey,
  taskKeySql,
  taskTables,
  UNSENT,
} from '@/common/tasks'
import type { SqlValue } from '@/platform/database'
import { storedText } from '@/platform/storage'
import type { ReadingColumn, ReadingQuery, ReadingTable, TaskRow } from '../row'
import type { PhotoOnRecord } from '../rules/checks'
import type { ColumnValues, SavedEvidence } from '../rules/savedColumns'
import type { Stop } from '../rules/walk'

// A book has no index. Once a row is known it is reached by its rowid, which doesn't grow slower with the
// book; the task beside it guards against a download that has replaced the rows meanwhile.
const thisRow = (table: ReadingTable) => `rowid = ? and ${taskKeySql(table)} = ?`
const key = (table: ReadingTable, row: TaskRow) => [row.rowid, taskKey(table, row)]

/** The server's id of a task. */
const idOf = (table: ReadingTable) => taskTables[table].id[0] as 'copyId' | 'extendId'

/** In SQL: the user may change the reading. The server hasn't got it, and it isn't one that waits for a colleague. */
function changeable(): Required<Condition> {
  const { sql, values } = isOwn('copyUser')
  return { sql: `not (finished is 1 and (isupload is 1 or not (${sql})))`, values }
}

/** The task that a list has opened: of a customer with two meters the query tells which. Finds only what lists show. */
export async function findRow(
  table: ReadingTable,
  query: ReadingQuery,
): Promise<TaskRow | undefined> {
  const id = idOf(table)
  const own = isOwn('copyUser')
  const seen = ownTasks(table)
  const sql = `select rowid, * from ${table} where sheetNo = ? and clientId = ? and ${seen.sql}
    order by cast("${id}" as text) is ? desc, meterNo is ? desc, ${own.sql} desc, rowid limit 1`
  const customer = [query.sheetNo, query.clientId].map(text)
  const task = [query[id], query.meterNo].map(text)
  const values = [...customer, ...seen.values, ...task, ...own.values]
  return (await selectSql<TaskRow>(sql, 'smartphone', values))[0]
}

/** The row as it is now, or the one that a download has brought for the customer instead. */
export async function readRow(
  table: ReadingTable,
  row: Partial<TaskRow>,
): Promise<TaskRow | undefined> {
  const id = idOf(table)
  const own = isOwn('copyUser')
  const seen = ownTasks(table)
  const sql = `select rowid, * from ${table} where clientId = ? and ${seen.sql}
    order by "${id}" is ? desc, meterNo is ? desc, rowid = ? desc, ${own.sql} desc limit 1`
  const task = [row[id], row.meterNo, row.rowid]
  const values = [row.clientId, ...seen.values, ...task, ...own.values]
  return (await selectSql<TaskRow>(sql, 'smartphone', values))[0]
}

/** The phone has other meters under the same name. */
export async function hasNamesakes(table: ReadingTable, row: TaskRow): Promise<boolean> {
  const sql = `select 1 from ${table} where clientName = ? and rowid <> ? limit 1`
  return (await selectSql(sql, 'smartphone', [row.clientName, row.rowid])).length > 0
}

/** The book's customers in the order of the download. */
export function readStops(table: ReadingTable, sheetNo: string): Promise<Stop[]> {
  const own = ownTasks(table)
  const sql = `select rowid, clientId, "${idOf(table)}", meterNo, copyNo, finished, isupload, preCopyDate
    from ${table} where sheetNo = ? and ${own.sql} order by rowid`
  return selectSql<Stop>(sql, 'smartphone', [sheetNo, ...own.values])
}

function assign(values: Partial<Record<ReadingColumn, SqlValue>>) {
  const columns = Object.keys(values) as ReadingColumn[]
  return {
    sql: columns.map((column) => `${column} = ?`).join(', '),
    values: columns.map((column) => values[column]),
  }
}

/** In SQL: the names of the pictures. Voice notes and videos belong to the customer, not to the reading. */
const photosOf = (owner: Required<Condition>, kind?: 'zc' | 'bwtp') =>
  `(select coalesce(group_concat(iname, ','), '') from
    (select iname from pht_record where ${owner.sql} and imgtype = 'jpg'
      ${kind ? `and type = '${kind}'` : ''} order by rowid))`

/** Where everybody reads every task, a reading belongs to who made it, not to who loaded the task. */
function madeByUser(table: ReadingTable): ColumnValues {
  const copyUser = storedText('userno')
  return copyUser && reachOf(table) === 'all' ? { copyUser } : {}
}

/**
 * Writes a reading and tells whether it did: not if the server has the row already, if it counts from another reading by
 * now, or if a newer one was saved since this was tapped. The photo names are gathered by the same statement, so that a
 * photo recorded meanwhile can't fall out of the list.
 */
export async function writeReading(
  table: ReadingTable,
  row: TaskRow,
  values: ColumnValues,
  { photos, placePhotos }: SavedEvidence,
): Promise<boolean> {
  const { sql, values: bound } = assign({ ...values, ...madeByUser(table), ...justDone })
  const open = changeable()
  const owner = ofTask(photographed(table, row))
  const named = photos === 'every dial' ? ofCustomer(text(row.clientId)) : owner
  const dial = photosOf(named, photos === 'all' ? undefined : 'zc')
  const place = placePhotos
    ? `, basicpicno = coalesce(nullif(${photosOf(owner, 'bwtp')}, ''), basicpicno)`
    : ''
  const ofPhotos = placePhotos ? [...named.values, ...owner.values] : named.values
  const isLatest = 'preTo is ? and (thisCopyDate is ? or thisCopyDate < ?)'
  const known = [row.preTo, row.thisCopyDate, values.thisCopyDate]
  const [{ rowsAffected }] = await together([
    {
      sql: `update ${table} set ${sql}, PhotoFile = ${dial}${place}
        where ${thisRow(table)} and ${isLatest} and ${open.sql}`,
      values: [...bound, ...ofPhotos, ...key(table, row), ...known, ...open.values],
    },
    ...(reachOf(table) === 'all' ? [withoutEarlier(table, row)] : []),
  ])
  return rowsAffected > 0
}

/** A colleague's download may bring a task again whose reading waits. If the user reads that one, the first is void. */
function withoutEarlier(table: ReadingTable, row: TaskRow): Change {
  const own = isOwn('copyUser')
  return {
    sql: `delete from ${table} where changes() > 0 and clientId is ? and rowid <> ?
      and ${taskKeySql(table)} = ? and ${UNSENT} and ${own.sql}`,
    values: [row.clientId, ...key(table, row), ...own.values],
  }
}

/** Changes columns of a row. With `onlyUnsent` a row that the server has stays as it was sent, and a colleague's as well. */
export async function writeColumns(
  table: ReadingTable,
  row: TaskRow,
  columns: ColumnValues,
  { onlyUnsent = false } = {},
): Promise<boolean> {
  const { sql, values } = assign(columns)
  const open = onlyUnsent ? changeable() : { sql: 'true', values: [] }
  const { rowsAffected } = await updateSql(
    `update ${table} set ${sql} where ${thisRow(table)} and ${open.sql}`,
    'smartphone',
    [...values, ...key(table, row), ...open.values],
  )
  if (!rowsAffected) return false
  // A task without an id of its own is known by its meter, whose number may have been wrong.
  if ('meterNo' in columns) await together([photosFollow(table, row, { ...row, ...columns })])
  return true
}

/** Stores where a reading was taken, as long as the row still holds that reading and waits for the server. */
export async function writePoint(
  table: ReadingTable,
  row: TaskRow,
  point: string,
  { placePoint }: Pick<SavedEvidence, 'placePoint'>,
): Promise<void> {
  if (!point) return
  const open = changeable()
  const place = placePoint
    ? `, basicgpspoint = case when coalesce(basicgpspoint, '') in ('', 'undefined', 'null')
        then ? else basicgpspoint end`
    : ''
  const points = placePoint ? [point, point] : [point]
  await updateSql(
    `update ${table} set gpspoint = ?${place}
      where ${thisRow(table)} and thisCopyDate is ? and ${open.sql}`,
    'smartphone',
    [...points, ...key(table, row), row.thisCopyDate, ...open.values],
  )
}

/** All of the customer, and which of them belong to this task. */
export function photosOnRecord(
  table: ReadingTable,
  row: TaskRow,
): Promise<(PhotoOnRecord & { own: 0 | 1; refusal: string | null })[]> {
  const own = ofTask(photographed(table, row))
  const all = ofCustomer(text(row.clientId))
  const sql = `select iname, type, refusal, (${own.sql}) own from pht_record
    where ${all.sql} and imgtype = 'jpg' order by rowid`
  return selectSql(sql, 'smartphone', [...own.values, ...all.values])
}

/** How many of the reader's own readings from before `today` (2026-03-01) never left the phone. */
export async function countOldUnsent(table: ReadingTable, today: string): Promise<number> {
  const own = isOwn('copyUser')
  const sql = `select count(*) as count from ${table} where ${own.sql}
    and finished = 1 and isupload = 0 and thisCopyDate <> '' and substr(thisCopyDate, 1, 10) < ?`
  const [{ count }] = await selectSql<{ count: number }>(sql, 'smartphone', [...own.values, today])
  return count
}
