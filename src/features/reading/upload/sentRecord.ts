import type { CopyDataRecord } from '@/api/copy'
import { codeOf } from '@/common/coded'
import { isSet, number } from '@/common/stored'
import type { ReadingColumn, ReadingTable, TaskRow } from '../row'

type RecordField = keyof CopyDataRecord
type SentRow = Omit<TaskRow, 'rowid'>

/** The members of an uploaded reading and the columns they come from. */
export const recordColumns = {
  clientId: 'clientId',
  preTo: 'preTo',
  thisTo: 'thisTO',
  preCopyDate: 'preCopyDate',
  thisCopyDate: 'thisCopyDate',
  waterStatus: 'waterState',
  memoinfo: 'memoInfo',
  photoFile: 'PhotoFile',
  basicpicno: 'basicpicno',
  gpspoint: 'gpspoint',
  voiceFile: 'voiceFile',
  videoFile: 'videoFile',
  extendId: 'extendId',
  waterSupplement: 'waterSupplement',
  nfccardid: 'nfccardid',
  basicgpspoint: 'basicgpspoint',
  extrateFee: 'extrateFee',
  flag: 'ycbz',
  copyId: 'copyId',
  copyMon: 'scantime',
  checkManner: 'checkManner',
  totalFlag: 'totalstate',
} satisfies Record<Exclude<RecordField, 'taskType'>, ReadingColumn>

/** What the reader is told of a reading that the server didn't take. */
export const UPLOAD_FAILED = '上传抄表失败'

/** The server takes a main meter only after the meters behind it. Then the same reading is right. */
export const CAME_EARLY = '总表户号未上传'

/** How one kind of reading goes to the server. */
export interface UploadForm {
  table: ReadingTable
  /** 1 a reading, 4 a review, 5 a reading taken again. */
  taskType: 1 | 4 | 5
  /** Under the business server's prefix. The first one names the customers whom it didn't take. */
  path: 'api/salary/hv/uploadCopyData' | 'copy/uploadCopyData'
  /** In the order in which they are sent. */
  fields: readonly RecordField[]
}

/** Sent as they are stored. In all other members "nothing" and 0 are the empty text. */
const asStored: readonly RecordField[] = [
  'thisCopyDate',
  'waterSupplement',
  'copyId',
  'copyMon',
  'totalFlag',
]

function value(field: RecordField, row: SentRow, taskType: UploadForm['taskType']) {
  if (field === 'taskType') return taskType
  const stored = row[recordColumns[field]]
  // Some screens store the method with its name; the server knows codes.
  if (field === 'checkManner') return typeof stored === 'number' ? stored : codeOf(stored)
  // Rows keep it as text.
  if (field === 'extrateFee') return number(stored) ? stored! : ''
  if (asStored.includes(field)) return isSet(stored) || stored === '' ? stored! : null
  return isSet(stored) && stored !== 0 ? stored! : ''
}

export function copyDataRecord(form: UploadForm, row: SentRow): CopyDataRecord {
  const members = form.fields.map((field) => [field, value(field, row, form.taskType)])
  return Object.fromEntries(members) as CopyDataRecord
}

/** The columns that a record is made of. */
export function sentColumns({ fields }: UploadForm): ReadingColumn[] {
  return fields.flatMap((field) => (field === 'taskType' ? [] : recordColumns[field]))
}

const upToPhotos = [
  'clientId',
  'preTo',
  'thisTo',
  'preCopyDate',
  'thisCopyDate',
  'waterStatus',
  'taskType',
  'memoinfo',
  'photoFile',
] as const satisfies RecordField[]
const fromSupplement = [
  'waterSupplement',
  'nfccardid',
  'basicgpspoint',
  'extrateFee',
] as const satisfies RecordField[]

/** The 18 members that nearly every screen sends. */
const usualFields: readonly RecordField[] = [
  ...upToPhotos,
  'basicpicno',
  'gpspoint',
  'voiceFile',
  'videoFile',
  ...fromSupplement,
  'flag',
]

export const withoutRecordings = usualFields.filter(
  (field) => field !== 'voiceFile' && field !== 'videoFile',
)

/** Every form in which a screen or the upload page sends readings. */
export const uploadForms = {
  /** The reading with all it knows of the period and the method: the bulk upload and the component screen. */
  full: {
    table: 'tb_task',
    taskType: 1,
    path: 'api/salary/hv/uploadCopyData',
    fields: [...usualFields, 'copyId', 'copyMon', 'checkManner', 'totalFlag'],
  },
  older: {
    table: 'tb_task',
    taskType: 1,
    path: 'copy/uploadCopyData',
    fields: [...usualFields, 'copyId', 'copyMon', 'checkManner'],
  },
  usual: { table: 'tb_task', taskType: 1, path: 'copy/uploadCopyData', fields: usualFields },
  short: {
    table: 'tb_task',
    taskType: 1,
    path: 'copy/uploadCopyData',
    fields: [...upToPhotos, 'basicpicno', 'gpspoint', 'waterSupplement'],
  },
  review: {
    table: 'tb_task_fh',
    taskType: 4,
    path: 'copy/uploadCopyData',
    fields: [
      ...upToPhotos,
      'basicpicno',
      'voiceFile',
      'videoFile',
      'gpspoint',
      'extendId',
      ...fromSupplement,
    ],
  },
  reread: {
    table: 'tb_task_fc',
    taskType: 5,
    path: 'copy/uploadCopyData',
    fields: [...upToPhotos, 'voiceFile', 'videoFile', 'gpspoint', 'extendId'],
  },
  /** As its own screen sends it. */
  rereadAtOnce: {
    table: 'tb_task_fc',
    taskType: 5,
    path: 'copy/uploadCopyData',
    fields: [
      ...upToPhotos,
      'basicpicno',
      'gpspoint',
      'extendId',
      'voiceFile',
      'videoFile',
      ...fromSupplement,
      'flag',
    ],
  },
} as const satisfies Record<string, UploadForm>
