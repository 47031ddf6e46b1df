import type { StoredValue } from '@/common/stored'
import { identity, postMis, type Identity } from '@/http/mis'

type TaskMember =
  | ('id' | 'clientId' | 'clientName' | 'address' | 'caliber' | 'linktel' | 'phone')
  | ('oldMeterNo' | 'copymeterno' | 'oldTo' | 'reason' | 'type' | 'remark' | 'userNo')
  | ('sheetNo' | 'assignDate' | 'taskDate' | 'isupload' | 'finished')
  | ('model' | 'meterType' | 'newmeterno' | 'newto' | 'picno')

/** A meter to change or to remove. Those that wait on the phone have the same members. */
export type MeterTask = Partial<Record<TaskMember, StoredValue>>

type Conditions = Partial<Record<'sheetNo' | 'meterNo' | 'clientId' | 'address', string>>

const everyTask = { sheetNo: '', meterNo: '', clientId: '', address: '' }

/** The user's tasks from the first on. */
const tasks = (asked: object) =>
  postMis<MeterTask[] | ''>('meterService/getDisassemblyTask', { ...asked, page: 1 })

function kept(asked: object) {
  const { appId: appID, ltdNo, userNo } = identity() // these requests spell it so
  return tasks({ ...everyTask, appID, userNo, ltdNo, issplitpage: '1', ...asked })
}

export const getChangeTasks = (pagenum: number, conditions: Conditions = {}) =>
  kept({ taskType: '1', pagenum, ...conditions })

export const getDismantlingTasks = (pagenum: number) => kept({ taskType: 4, type: '', pagenum })

/** Accounts that are closed for arrears: "QF" takes the meter away, "QT" stops the water. */
export type ArrearsWork = 'QF' | 'QT'

export function getArrearsTasks(type: ArrearsWork, pagenum: number, conditions?: Conditions) {
  const { appId, ltdNo, userNo } = identity()
  const asked = conditions && { ...everyTask, ...conditions }
  return tasks({ appId, ltdNo: ltdNo || 1, taskType: 0, ...asked, type, userNo, pagenum })
}

type TaskDone = Pick<MeterTask, 'id' | 'clientId' | 'oldMeterNo' | 'oldTo' | 'remark'> & {
  /** The names of its photos, joined by ",". */
  photoFile: StoredValue
}

export interface MeterChange extends TaskDone {
  chType: StoredValue
  chDate: StoredValue
  newMeterNo: StoredValue
  newTo: StoredValue
  caliber: StoredValue
  factory?: StoredValue
  meterType?: StoredValue
  model?: StoredValue
  gpspoint?: string
  /** By this number the new meter is read from afar. */
  remoteNo?: string
}

export const uploadChgMeterInfo = (
  change: MeterChange,
  sender: Partial<Record<keyof Identity, StoredValue>> = identity(),
) => postMis('meterService/uploadChgMeterInfo', { ...sender, ...change })

export interface MeterRemoval extends TaskDone {
  rmType: StoredValue
  rmDate: StoredValue
  /** Who did it, where that isn't the one who sends it. */
  userNo?: StoredValue
}

export function uploadRemoMeterInfo(removal: MeterRemoval) {
  const { appId, ltdNo, userNo } = identity()
  return postMis('meterService/uploadRemoMeterInfo', {
    appId,
    ltdNo: ltdNo || 1,
    userNo,
    ...removal,
  })
}
