import { readingTables } from './kinds'

// A result that the server hasn't got may be saved again with the names of its photos, so these stay on record.

const unsent = (key: string, table: string) => `select ${key} from ${table} where isupload is not 1`

/** Kinds of photo that belong to other work than readings, and the owners whose work waits. */
const owners = [
  { kinds: `'pc1', 'pc2'`, waiting: unsent('clientId', 'tb_task_pc') },
  { kinds: `'levyF'`, waiting: unsent('clientid', 'tb_task_ck') },
  { kinds: `'HB', 'HB1', 'HB2', 'HB3'`, waiting: unsent('id', 'tb_task_hb') },
  { kinds: `'CB1', 'CB2', 'CB3'`, waiting: unsent('id', 'tb_task_cb') },
]

const readings = readingTables
  .map((table) => `${unsent('clientId', table)} and finished is 1`)
  .join(' union ')

/** In SQL, about a row of `pht_record`: its result is on the phone alone. Never NULL. */
export const isNeeded = `coalesce(case
  ${owners.map(({ kinds, waiting }) => `when type in (${kinds}) then clientId in (${waiting})`).join('\n')}
  else clientId in (${readings}) end, 0)`
