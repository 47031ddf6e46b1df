import { identity, postMis } from '@/http/mis'
import type { Text } from './values'

/** 1 reading, 4 review, 5 re-read. */
export type TaskType = '1' | '4' | '5'

/** A meter book that the server offers for download. */
export interface Sheet {
  /** The book's number: the server spells it so. */
  sheeNo: string
  sheetName: string
}

/** A reading, review or re-read task: members bear the names of the columns that they fill. */
export type TaskRecord = Record<string, unknown> & { clientId: string }

/** One reading on its way to the server; which members it carries depends on the kind of upload. */
export interface CopyDataRecord {
  clientId: Text
  preTo: Text
  thisTo: Text
  preCopyDate: Text
  thisCopyDate: Text
  waterStatus: Text
  taskType: number
  memoinfo: Text
  photoFile: Text
  basicpicno?: Text
  voiceFile?: Text
  videoFile?: Text
  gpspoint?: Text
  waterSupplement?: Text
  nfccardid?: Text
  basicgpspoint?: Text
  extrateFee?: Text
  flag?: Text
  copyId?: Text
  copyMon?: Text
  checkManner?: Text
  totalFlag?: Text
  extendId?: Text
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

export const getSheetList = (query: SheetQuery) =>
  postMis<Sheet[]>('copy/getSheetList', { ...identity(), ...query })

export const getCopyData = (query: SheetQuery & { clientId: string }) => {
  const { sheetNo, clientId, copyUser, taskType } = query
  const body = { ...identity(), sheetNo, clientId, copyUser, taskType }
  return postMis<TaskRecord[]>('copy/getCopyData', body)
}

export const uploadCopyData = (packet: CopyDataPacket) => postMis('copy/uploadCopyData', packet)

export interface ZeroedMeter {
  clientId: Text
  copyId: Text
  oldTo: Text
  newTo: Text
}

/** Tells the server that a meter started again from another reading. */
export const manualZero = ({ clientId, copyId, oldTo, newTo }: ZeroedMeter) =>
  postMis('copy/manualZero', { ...identity(), clientId, copyId, oldTo, newTo })

export const cancelManualZero = ({ clientId, copyId }: Pick<ZeroedMeter, 'clientId' | 'copyId'>) =>
  postMis('copy/cancelManualZero', { ...identity(), clientId, copyId })
