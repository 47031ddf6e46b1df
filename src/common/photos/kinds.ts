import type { TableName } from '../sqllite_utils/schema'

interface Kind {
  /** What the photo's record calls the file. */
  imgtype: 'jpg' | 'changejpg'
  /** The task that lists the names of its photos: table, column of the list and column of its key. */
  owner?: { table: TableName; column: string; key: 'clientId' | 'id' }
}

const reading = (column: string): Kind => ({
  imgtype: 'jpg',
  owner: { table: 'tb_task', column, key: 'clientId' },
})
const census = (column: string): Kind => ({
  imgtype: 'jpg',
  owner: { table: 'tb_task_pc', column, key: 'clientId' },
})
const meterTask = (table: 'tb_task_hb' | 'tb_task_cb'): Kind => ({
  imgtype: 'changejpg',
  owner: { table, column: 'photoFile', key: 'id' },
})

/** Kinds of photo by the `type` of their record. */
const kinds = {
  /** The meter at its reading. */
  zc: reading('PhotoFile'),
  /** Where the meter is. */
  bwtp: reading('basicpicno'),
  /** Arrears and bills. */
  levyF: { imgtype: 'jpg' } as Kind,
  pc1: census('photoFile'),
  pc2: census('otherPhotoFile'),
  HB: meterTask('tb_task_hb'),
  HB1: meterTask('tb_task_hb'),
  HB2: meterTask('tb_task_hb'),
  HB3: meterTask('tb_task_hb'),
  CB1: meterTask('tb_task_cb'),
  CB2: meterTask('tb_task_cb'),
  CB3: meterTask('tb_task_cb'),
}
export type PhotoKind = keyof typeof kinds

/** Reviews and re-reads keep the lists of their photos in rows of their own. */
export type ReadingTable = 'tb_task' | 'tb_task_fh' | 'tb_task_fc'
const readingTables: readonly string[] = ['tb_task', 'tb_task_fh', 'tb_task_fc']

export const imgtypeOf = (kind: PhotoKind): Kind['imgtype'] => kinds[kind].imgtype

/**
 * Where the names of such photos are listed; `table` is the task table that the user works on.
 * Undefined when no task lists them.
 */
export function ownerOf(kind: string, table: TableName = 'tb_task'): Kind['owner'] {
  const owner = Object.hasOwn(kinds, kind) ? kinds[kind as PhotoKind].owner : undefined
  if (owner?.table !== 'tb_task') return owner
  return readingTables.includes(table) ? { ...owner, table } : undefined
}

/** All kinds whose names stand in the same list. */
export function kindsListedWith(kind: string): string[] {
  const owner = ownerOf(kind)
  return Object.keys(kinds).filter((other) => {
    const its = ownerOf(other)
    return its && owner && its.table === owner.table && its.column === owner.column
  })
}
