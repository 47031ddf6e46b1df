import { flag } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import { storage } from '@/platform/storage'
import type { Approved } from '../rules/checks'
import { exchanged } from '../rules/rowTests'
import type { ReadingTable, TaskRow } from '../row'
import type { ReadingServices } from '../phone/services'
import { countOldUnsent } from '../phone/storedRows'

export interface AtTheGate {
  table: ReadingTable
  /** The customer's row as it is stored at this moment. */
  row: TaskRow
  services: ReadingServices
  /** Before a reading is written: how it came through the checks. */
  approved?: Approved['how']
}

/** A step that asks the phone, the database or the reader before the work goes on. False stops it. */
export type Gate = (at: AtTheGate) => Promise<boolean>

export const positionAllowed: Gate = async ({ services: { position, screen } }) => {
  if (await position.allowed()) return true
  if (await screen.confirm('您未开启位置信息权限')) await position.openSettings()
  return false
}

export const positionOn: Gate = async ({ services: { position } }) =>
  !(await position.switchedOff())

/** Once a day: by a wrong clock a reading may belong to another month. */
export const clockTrusted: Gate = async ({ services: { clockIsOff, now, screen } }) => {
  if (!clockIsOff()) return true
  const time = now()
  const today = time.slice(0, 10)
  if (storage.get('clockTold') === today) return true
  storage.remember('clockTold', today)
  const text = `手机时间不准，抄表日期会出错。手机现在的时间是${time}，请先在系统设置中校准`
  return screen.tell(text, { confirmText: '继续抄表' })
}

/** Readings of earlier days must have left the phone before new ones are taken. */
export const nothingOldUnsent: Gate = async ({ table, services: { now, screen } }) => {
  if ((await countOldUnsent(table, now().slice(0, 10))) === 0) return true
  await screen.tell('', { title: '检测出有历史抄表数据未上传，请先上传再抄表！' })
  return false
}

/**
 * A meter whose periodic check is due is checked first. Who puts that off, before or at the check, stays on the page or
 * leaves it.
 */
export const periodicCheckDone =
  (putOff: 'stays' | 'leaves'): Gate =>
  async ({ table, row, services: { screen } }) => {
    if (!flag(row.cycleFlag) || !flag(row.cycleFinish)) return true
    const task = taskKey(table, row)
    const leaves = putOff === 'leaves'
    const comesBack = leaves && screen.wasAtCheck(task)
    if (!comesBack && (await screen.tell('当前用户存在周期检任务，请先进行周期检数据完善'))) {
      const { clientId, copyId } = row
      screen.goesToCheck(task)
      await screen.open('/pages/business/cycleMeter/cycleDetail', { clientId, copyId })
    } else if (leaves) {
      screen.leave()
    }
    return false
  }

/** Reminds of a replaced meter. */
export const changedMeterKnown: Gate = async ({ row, services: { screen } }) => {
  if (exchanged(row)) {
    const reminder = { title: '换表提醒', confirmText: '知道了' }
    await screen.tell('当前用户存在换表数据，请核对数据后，再进行抄表录入', reminder)
  }
  return true
}
