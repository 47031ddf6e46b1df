import { listFrom, text, withNulls, type StoredValue } from '@/common/stored'
import { accepted, identity, postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'

/** 1 reading, 4 review, 5 re-read. */
export type TaskType = '1' | '4' | '5'

/** A meter book that the server offers for download. */
export interface Sheet {
  /** The book's number: the server spells it so. */
  sheeNo: string
  sheetName: string
}

/** A reading, review or re-read task: members bear the names of the columns that they fill. */
export type ReadingTask = Record<string, unknown> & { clientId: string }

/** One reading on its way to the server; which members it carries depends on the kind of upload. */
export interface CopyDataRecord {
  clientId: StoredValue
  preTo: StoredValue
  thisTo: StoredValue
  preCopyDate: StoredValue
  thisCopyDate: StoredValue
  waterStatus: StoredValue
  taskType: number
  memoinfo: StoredValue
  photoFile: StoredValue
  basicpicno?: StoredValue
  voiceFile?: StoredValue
  videoFile?: StoredValue
  gpspoint?: StoredValue
  waterSupplement?: StoredValue
  nfccardid?: StoredValue
  basicgpspoint?: StoredValue
  extrateFee?: StoredValue
  flag?: StoredValue
  copyId?: StoredValue
  copyMon?: StoredValue
  checkManner?: StoredValue
  totalFlag?: StoredValue
  extendId?: StoredValue
}

export interface CopyDataPacket {
  appId: string
  ltdNo: string | number
  userNo: string
  param: CopyDataRecord[]
}

export interface SheetQuery {
  sheetNo: string
  copyUser: string
  taskType: TaskType
}

/** Numbers of books are texts on the phone, whatever the server writes them as. */
export async function getSheetList(query: SheetQuery): Promise<Sheet[]> {
  const { data } = await accepted(postMis('copy/getSheetList', { ...identity(), ...query }))
  return listFrom<Sheet>(data).map((book) => ({ ...book, sheeNo: text(book.sheeNo) }))
}

/** `onProgress` hears how much of the tasks has arrived, unless the server keeps their size to itself. */
export const getCopyData = (
  query: SheetQuery & { clientId: string },
  onProgress?: (share: number) => void,
) => {
  const { sheetNo, clientId, copyUser, taskType } = query
  const body = { ...identity(), sheetNo, clientId, copyUser, taskType }
  return postMis<ReadingTask[]>('copy/getCopyData', body, 'json', { onProgress })
}

/** How many customers the reader has in this period. */
export interface ReaderTotal {
  totalNum: number
}

export const getCopyMeterNums = () =>
  postMis<ReaderTotal[]>('AppManage/getCopyMeterNums', { userNo: storedText('userno') })

/** The same readings may come twice: the server then has them once. */
export const uploadCopyData = (packet: CopyDataPacket) =>
  postMis('copy/uploadCopyData', packet, 'json', { once: false })

export interface ZeroedMeter {
  clientId: StoredValue
  copyId: StoredValue
  oldTo: StoredValue
  newTo: StoredValue
}

/** Tells the server that a meter started again from another reading. */
export const manualZero = ({ clientId, copyId, oldTo, newTo }: ZeroedMeter) =>
  postMis('copy/manualZero', { ...identity(), ...withNulls({ clientId, copyId, oldTo, newTo }) })

export const cancelManualZero = ({ clientId, copyId }: Pick<ZeroedMeter, 'clientId' | 'copyId'>) =>
  postMis('copy/cancelManualZero', { ...identity(), ...withNulls({ clientId, copyId }) })

/** Gives a task back to the office, by its own number. */
export const backAssign = (id: StoredValue) => postMis('copy/backAssign', { ...identity(), id })
