import type { StoredValue } from '@/common/stored'
import { identity, postMis } from '@/http/mis'

/** Work on a meter's well or on what hangs beside the meter. */
export interface MaintenanceTask {
  logId?: StoredValue
  clientId?: StoredValue
  clientName?: StoredValue
  meterNo?: StoredValue
  /** Some answers have the address in the one member, some in the other. */
  address?: StoredValue
  addRess?: StoredValue
  manageType?: StoredValue
  /** File ids, joined by ",". */
  applypicno?: string | null
  applyPicno?: string | null
  dealresult?: StoredValue
  remark?: StoredValue
  busName?: StoredValue
  managetName?: StoredValue
  applyUser?: StoredValue
  applyDate?: StoredValue
  applyReason?: StoredValue
}

interface Ask {
  type?: string
  pagenum: number
}

/** The user's tasks from the first on. */
const tasks = (path: string, { type, pagenum, ...conditions }: Ask & Record<string, unknown>) => {
  const { appId, ltdNo, userNo } = identity()
  const asked = { appId, ltdNo: ltdNo || 1, taskType: 0, type }
  return postMis<MaintenanceTask[] | ''>(`meterService/${path}`, {
    ...asked,
    ...conditions,
    userNo,
    page: 1,
    pagenum,
  })
}

type EquipmentSearch = Partial<Record<'sheetNo' | 'meterNo' | 'clientId' | 'address', string>>
export const getMaintainTask = (ask: Ask & EquipmentSearch) => tasks('getMaintainTask', { ...ask })

type WellSearch = Partial<Record<'address' | 'clientId' | 'wellNo', string>>
export const getSurfaceWellTask = (ask: Ask & WellSearch) => tasks('getSurfaceWellTask', { ...ask })

interface Result {
  clientId: StoredValue
  dealresult: string
  managetype?: StoredValue
  remark?: string
  /** The names of its photos, joined by ",". */
  filename: string
}

/** What was done about a task. */
export const insertMaintainResult = (result: Result & { logId: StoredValue }) => {
  const { appId, ltdNo, userNo } = identity()
  return postMis('meterService/insertMaintainResult', {
    appId,
    ltdNo: ltdNo || 1,
    userNo,
    ...result,
  })
}

/** Work on a meter's well that nobody had asked for. */
export const insertSurfaceWellTask = (result: Result & { gpspoint: string }) => {
  const { appId, ltdNo, userNo } = identity()
  return postMis('meterService/insertSurfaceWellTask', {
    appId,
    ltdNo: ltdNo || 1,
    userNo,
    ...result,
  })
}
