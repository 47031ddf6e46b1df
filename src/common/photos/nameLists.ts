import { all, type Condition } from '@/common/sqllite_utils/condition'
import type { Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { namedBy, ownWork, taskKeySql } from '@/common/tasks'
import { ofTask, type Photographed } from './belonging'
import { kindsListedIn, listsOf, placesBeforeLast, workIn, type PhotoList } from './photoKinds'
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

/** Puts a new photo on the list of its task, as long as the server hasn't got the task. */
export function appendToList(name: string, owner: PhotoOwner): Change[] {
  const { kind, task, table: worked, listed = 'at once' } = owner
  const list = listOf(kind, task, worked)
  if (!list || listed === 'never') return []
  const { table, column } = list
  const done = listed === 'when done' ? 'and finished = 1' : ''
  const row = rowOf(owner, list)
  return [
    {
      sql: `update "${table}" set "${column}" =
          case when coalesce("${column}", '') in ('', 'undefined', 'null') then ?
          else "${column}" || ',' || ? end
        where ${row.sql} and isupload = 0 ${done}`,
      values: [name, name, ...row.values],
    },
  ]
}

/** A photo that is taken once the server has the reading goes a way of its own, whenever it goes. */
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

function strike(photo: PhotoRecord, list: PhotoList): Change {
  const { table, column } = list
  const row = rowOf(ownerOf(photo), list, makerOf(photo))
  return {
    sql: `update "${table}"
      set "${column}" = trim(replace(',' || "${column}" || ',', ',' || ? || ',', ','), ',')
      where ${row.sql} and instr(',' || "${column}" || ',', ',' || ? || ',')`,
    values: [photo.iname, ...row.values, photo.iname],
  }
}

/** Writes the task's list anew from the photos that are on record. */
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

/** Takes a photo off the list of its task, once its record is deleted. */
export function leaveList(photo: PhotoRecord, worked?: PhotoOwner['table']): Change[] {
  const list = listOf(text(photo.type), photo.task ?? undefined, worked)
  if (!list) return []
  return [list.fromServer ? strike(photo, list) : gather(photo, list)]
}

/** The same where nobody knows on which table the user was working. */
export function leaveEveryList(photo: PhotoRecord): Change[] {
  const lists = listsOf(text(photo.type))
  return photo.task || lists.length === 1
    ? leaveList(photo)
    : lists.map((list) => strike(photo, list))
}
