import type { Change } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { kindsListedWith, ownerOf, placesBeforeLast, readingTables, type PhotoList } from './kinds'
import type { PhotoOwner, PhotoRecord } from './record'

// A task lists the names of its photos, joined by ",". By them the server finds the photos.

/** Puts a new photo on the list of its task, as long as the server hasn't got the task. */
export function appendToList(name: string, owner: PhotoOwner): Change[] {
  const { clientId, kind, table: worked, listed = 'at once' } = owner
  const list = ownerOf(kind, worked)
  if (!list || listed === 'never') return []
  const { table, column, key } = list
  const done = listed === 'when done' ? 'and finished = 1' : ''
  return [
    {
      sql: `update "${table}" set "${column}" =
          case when coalesce("${column}", '') in ('', 'undefined', 'null') then ?
          else "${column}" || ',' || ? end
        where "${key}" = ? and isupload = 0 ${done}`,
      values: [name, name, clientId],
    },
  ]
}

function strike({ iname, clientId }: PhotoRecord, { table, column, key }: PhotoList): Change {
  return {
    sql: `update "${table}"
      set "${column}" = trim(replace(',' || "${column}" || ',', ',' || ? || ',', ','), ',')
      where "${key}" = ? and instr(',' || "${column}" || ',', ',' || ? || ',')`,
    values: [iname, clientId, iname],
  }
}

/** Writes the task's list anew from the photos that are on record. */
function gather({ clientId, type }: PhotoRecord, { table, column, key }: PhotoList): Change {
  const kinds = kindsListedWith(text(type))
  return {
    sql: `update "${table}" set "${column}" = (
        select coalesce(group_concat(iname, ','), '') ||
          case when max(type) in (${placesBeforeLast.map((kind) => `'${kind}'`).join()}) then ',' else '' end
        from (
          select iname, type from pht_record where clientId = ? and imgtype in ('jpg', 'changejpg')
            and type in (${kinds.map(() => '?').join(', ')})
          order by type, rowid))
      where "${key}" = ?`,
    values: [clientId, ...kinds, clientId],
  }
}

/** Takes a photo off the list of its task, once its record is deleted. */
export function leaveList(photo: PhotoRecord, table: PhotoOwner['table']): Change[] {
  const list = ownerOf(text(photo.type), table)
  if (!list) return []
  return [list.fromServer ? strike(photo, list) : gather(photo, list)]
}

/** The same for a photo of which nobody knows in which table it was taken. */
export function leaveEveryList(photo: PhotoRecord): Change[] {
  const lists = new Set(readingTables.map((table) => ownerOf(text(photo.type), table)))
  return [...lists].flatMap((list) => {
    if (!list) return []
    const isReading = readingTables.some((table) => table === list.table)
    return isReading || list.fromServer ? strike(photo, list) : gather(photo, list)
  })
}
