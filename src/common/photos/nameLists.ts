import { all, type Condition } from '@/common/sqllite_utils/condition'
import { selectSql, type Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { namedBy, ownWork, taskKeySql } from '@/common/tasks'
import { ofTask, type Photographed } from './belonging'
import {
  kindsListedIn,
  listColumns,
  listsOf,
  placesBeforeLast,
  workIn,
  type PhotoKind,
  type PhotoList,
} from './photoKinds'
import type { PhotoOwner, PhotoRecord } from './record'

// A task lists the names of its photos, joined by ",". By them the server finds the photos.

/** The list that names a photo. Where nobody knows its task, it is that of the table that the user works on. */
function listOf(kind: string, task: string | undefined, worked = 'tb_task'): PhotoList | undefined {
  const lists = listsOf(kind)
  const table = task === undefined ? worked : namedBy(task).table
  return lists.find((list) => list.table === table) ?? (task ? undefined : soleOf(lists))
}
const soleOf = (lists: PhotoList[]) => (lists.length === 1 ? lists[0] : undefined)

/** The row that keeps the list; of a photo without a task all those of the customer. */
const rowOf = (
  { clientId, task }: Photographed,
  { table }: PhotoList,
  maker?: string,
): Required<Condition> => {
  const isTask = task === undefined ? 'true' : `${taskKeySql(table)} = ?`
  const values = [clientId, ...(task === undefined ? [] : [task])]
  return all({ sql: `"${workIn(table).key}" = ? and ${isTask}`, values }, ownWork(table, maker))
}

/** Puts a name into a list, in the order of the records. The other names stay as they are. */
function enter(name: string, { table, column }: PhotoList, row: Required<Condition>): Change {
  const list = `"${table}"."${column}"`
  return {
    sql: `update "${table}" set "${column}" =
        case when coalesce(${list}, '') in ('', 'undefined', 'null') then ?1
        else coalesce(
          (select trim(replace(',' || ${list} || ',', ',' || iname || ',', ',' || ?1 || ',' || iname || ','), ',')
            from pht_record where instr(',' || ${list} || ',', ',' || iname || ',')
              and rowid > (select max(rowid) from pht_record where iname = ?1)
            order by rowid limit 1),
          ${list} || ',' || ?1) end
      where ${row.sql} and isupload = 0 and not coalesce(instr(',' || ${list} || ',', ',' || ?1 || ','), 0)`,
    values: [name, ...row.values],
  }
}

/** Puts a new photo on the list of its task, as long as the server hasn't got the task. */
export function appendToList(name: string, owner: PhotoOwner): Change[] {
  const { kind, task, table: worked, listed = 'at once' } = owner
  const list = listOf(kind, task, worked)
  if (!list || listed === 'never') return []
  return [
    enter(name, list, all(rowOf(owner, list), listed === 'when done' ? 'finished = 1' : 'true')),
  ]
}

/** Marks a photo that is taken after its reading was sent: the server has a request of its own for such ones. */
export function noteIfLate(name: string, owner: PhotoOwner): Change[] {
  const list = listOf(owner.kind, owner.task, owner.table)
  if (owner.kind !== 'zc' || !list) return []
  const row = rowOf(owner, list)
  return [
    {
      sql: `update pht_record set taskSent = 1
        where iname = ? and exists (select 1 from "${list.table}" where ${row.sql} and isupload = 1)`,
      values: [name, ...row.values],
    },
  ]
}

/** Whose a photo is by its record. */
const ownerOf = ({ clientId, task }: PhotoRecord): Photographed => ({
  clientId: text(clientId),
  task: task ?? undefined,
})

/** Who took it. Another one may find out that it is lost. */
const makerOf = ({ userno }: PhotoRecord) => text(userno) || undefined

/**
 * All lists that may name a photo: a reading names those of the meter's place among its own, a review those of the regular
 * reading.
 */
const listsWith = ({ type }: PhotoRecord): PhotoList[] =>
  listsOf(text(type)).flatMap((list) =>
    listColumns(list.table).map((column) => ({ ...list, column })),
  )

const names = (column: string) => `instr(',' || "${column}" || ',', ',' || ? || ',')`

function strike(photo: PhotoRecord, list: PhotoList): Change {
  const { table, column } = list
  const row = rowOf({ clientId: text(photo.clientId) }, list, makerOf(photo))
  return {
    sql: `update "${table}"
      set "${column}" = trim(replace(',' || "${column}" || ',', ',' || ? || ',', ','), ',')
      where ${row.sql} and ${names(column)}`,
    values: [photo.iname, ...row.values, photo.iname],
  }
}

/** Writes a list that is cut by places anew from the photos that are on record. */
function gather(photo: PhotoRecord, list: PhotoList): Change {
  const { table, column } = list
  const kinds = kindsListedIn(list)
  const photos = all(ofTask(ownerOf(photo)), ownWork(table, makerOf(photo), 'userno'))
  const row = rowOf(ownerOf(photo), list, makerOf(photo))
  return {
    sql: `update "${table}" set "${column}" = (
        select coalesce(group_concat(iname, ','), '') ||
          case when max(type) in (${placesBeforeLast.map((kind) => `'${kind}'`).join()}) then ',' else '' end
        from (
          select iname, type from pht_record where ${photos.sql} and imgtype in ('jpg', 'changejpg')
            and type in (${kinds.map(() => '?').join(', ')})
          order by type, rowid))
      where ${row.sql}`,
    values: [...photos.values, ...kinds, ...row.values],
  }
}

/** Takes a photo off all lists, once its record is deleted. All other names stay. */
export const leaveLists = (photo: PhotoRecord): Change[] =>
  listsWith(photo).map((list) => (list.inPlaces ? gather(photo, list) : strike(photo, list)))

/** What puts a photo back on the lists that name it now, and on that of its task, once it is on record again. */
export async function returnToLists(photo: PhotoRecord): Promise<Change[]> {
  const lists = listsWith(photo)
  if (lists.some(({ inPlaces }) => inPlaces)) return lists.map((list) => gather(photo, list))
  const name = text(photo.iname)
  const owner = { ...ownerOf(photo), kind: text(photo.type) as PhotoKind }
  const back = lists.map(async (list) => {
    const isCustomer = `"${workIn(list.table).key}" = ?`
    const rows = await selectSql<{ rowid: number }>(
      `select rowid from "${list.table}" where ${isCustomer} and ${names(list.column)}`,
      'smartphone',
      [owner.clientId, name],
    )
    const row = { sql: `${isCustomer} and rowid = ?` }
    return rows.map(({ rowid }) => enter(name, list, { ...row, values: [owner.clientId, rowid] }))
  })
  return [
    ...(await Promise.all(back)).flat(),
    // It may have been saved without the photo meanwhile, and even sent.
    ...appendToList(name, owner),
    ...noteIfLate(name, owner),
  ]
}
