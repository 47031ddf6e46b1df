import { readingTables, type TaskTable } from '../tasks'

/** Tasks that are photographed, by the table that keeps them. */
interface Work {
  /** The column of the task that `clientId` of its photos holds. */
  key: 'clientId' | 'clientid' | 'id'
  /** In SQL, about a task: its result is on the phone alone, and may be saved again with the names of its photos. */
  waits: string
}

const unsent = 'isupload is not 1'
const reading: Work = { key: 'clientId', waits: `finished is 1 and ${unsent}` }
const meterTask: Work = { key: 'id', waits: unsent }

const works = {
  tb_task: reading,
  tb_task_fh: reading,
  tb_task_fc: reading,
  tb_task_pc: { key: 'clientId', waits: unsent },
  tb_task_ck: { key: 'clientid', waits: unsent },
  tb_task_hb: meterTask,
  tb_task_cb: meterTask,
} as const satisfies Partial<Record<TaskTable, Work>>

/** The tables whose tasks have photos. */
export type PhotographedTable = keyof typeof works

export const workIn = (table: PhotographedTable): Work => works[table]
export const isPhotographed = (table: string): table is PhotographedTable =>
  Object.hasOwn(works, table)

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
  /** Whose photos they are. As long as such a task waits, no download takes them off the record. */
  of: readonly PhotographedTable[]
  /** The column in which the task lists their names. */
  list?: string
  /** The list is cut by the places of its photos. */
  inPlaces?: boolean
}

const ofReading = { imgtype: 'jpg', of: readingTables } as const
const ofSurvey = { imgtype: 'jpg', of: ['tb_task_pc'] } as const
const ofMeterTask = { imgtype: 'changejpg', list: 'photoFile', inPlaces: true } as const
const ofChange = { ...ofMeterTask, of: ['tb_task_hb'] } as const
const ofRemoval = { ...ofMeterTask, of: ['tb_task_cb'] } as const

/** Kinds of photo by the `type` of their record. */
export const kinds = {
  /** The meter at its reading. */
  zc: { ...ofReading, list: 'PhotoFile' },
  /** Where the meter is. */
  bwtp: { ...ofReading, list: 'basicpicno' },
  /** Visits to customers in arrears. */
  levyF: { imgtype: 'jpg', of: ['tb_task_ck'] },
  pc1: { ...ofSurvey, list: 'photoFile' },
  pc2: { ...ofSurvey, list: 'otherPhotoFile' },
  HB: ofChange,
  HB1: ofChange,
  HB2: ofChange,
  HB3: ofChange,
  CB1: ofRemoval,
  CB2: ofRemoval,
  CB3: ofRemoval,
} as const satisfies Record<string, Kind>
export type PhotoKind = keyof typeof kinds

const ofKind = (kind: PhotoKind): Kind['of'] => kinds[kind].of
export const imgtypeOf = (kind: PhotoKind): Kind['imgtype'] => kinds[kind].imgtype

/** Where a task lists the names of its photos. */
export interface PhotoList extends Pick<Kind, 'inPlaces'> {
  table: PhotographedTable
  column: string
}

/** The lists that may name such a photo. Nobody knows those of a kind that isn't here. */
export function listsOf(kind: string): PhotoList[] {
  const { of, list, inPlaces }: Partial<Kind> = Object.hasOwn(kinds, kind)
    ? kinds[kind as PhotoKind]
    : {}
  return list && of ? of.map((table) => ({ table, column: list, inPlaces })) : []
}

/** All columns in which tasks of the table list photos. */
export const listColumns = (table: PhotographedTable): string[] => [
  ...new Set(
    Object.keys(kinds).flatMap((kind) =>
      listsOf(kind).flatMap((list) => (list.table === table ? list.column : [])),
    ),
  ),
]

/** All kinds of photo that tasks of the table have. */
export const kindsOf = (table: PhotographedTable): string[] =>
  Object.keys(kinds).filter((kind) => ofKind(kind as PhotoKind).includes(table))

/** All kinds whose names stand in the same list. */
export function kindsListedIn({ table, column }: PhotoList): string[] {
  const isSame = (list: PhotoList) => list.table === table && list.column === column
  return Object.keys(kinds).filter((kind) => listsOf(kind).some(isSame))
}
