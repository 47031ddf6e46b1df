import type { TableName } from '../sqllite_utils/schema'

/** Where a task lists the names of its photos: table, column of the list and column of its key. */
export interface PhotoList {
  table: TableName
  column: string
  key: 'clientId' | 'id'
  /** The list comes with the task and also names photos that the phone never had. */
  fromServer?: boolean
}

/** A meter task's list is cut by the places of its photos: each but the last ends with a comma, too. */
export const placesBeforeLast = ['HB1', 'HB2', 'CB1', 'CB2'] as const satisfies readonly string[]

/** What the record of a file calls it. Only `jpg` counts where a photo of a reading is demanded. */
export type Medium = 'jpg' | 'changejpg' | 'mp3' | 'mp4'

export const media = {
  ofReadings: ['jpg', 'mp3', 'mp4'],
  all: ['jpg', 'changejpg', 'mp3', 'mp4'],
} as const satisfies Record<string, readonly Medium[]>

interface Kind {
  /** What the photo's record calls the file. */
  imgtype: 'jpg' | 'changejpg'
  owner?: PhotoList
}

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
  zc: { imgtype: 'jpg', owner: { table: 'tb_task', column: 'PhotoFile', key: 'clientId' } } as Kind,
  /** Where the meter is. */
  bwtp: {
    imgtype: 'jpg',
    owner: { table: 'tb_task', column: 'basicpicno', key: 'clientId', fromServer: true },
  } as Kind,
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
export const readingTables = ['tb_task', 'tb_task_fh', 'tb_task_fc'] as const
export type ReadingTable = (typeof readingTables)[number]

export const imgtypeOf = (kind: PhotoKind): Kind['imgtype'] => kinds[kind].imgtype

/**
 * Where the names of such photos are listed; `table` is the task table that the user works on.
 * Undefined when no task lists them.
 */
export function ownerOf(kind: string, table: TableName = 'tb_task'): PhotoList | undefined {
  const owner = Object.hasOwn(kinds, kind) ? kinds[kind as PhotoKind].owner : undefined
  if (owner?.table !== 'tb_task') return owner
  const worked = readingTables.find((each) => each === table)
  return worked && { ...owner, table: worked }
}

/** All kinds whose names stand in the same list. */
export function kindsListedWith(kind: string): string[] {
  const owner = ownerOf(kind)
  return Object.keys(kinds).filter((other) => {
    const its = ownerOf(other)
    return its && owner && its.table === owner.table && its.column === owner.column
  })
}

/** In SQL, about a row of `pht_record`: the account of the customer whose task it is kept by. Else NULL. */
export const accountByTask = `case type
  ${Object.entries(kinds)
    .flatMap(([kind, { owner }]) =>
      owner?.key === 'id'
        ? `when '${kind}' then (select clientId from ${owner.table} where id = pht_record.clientId)`
        : [],
    )
    .join('\n  ')} end`
