import type { StoredValue } from '@/common/stored'
import { showTimeYMD } from '@/common/util'
import { identity, postMis } from '@/http/mis'

/** A customer whose water is to be stopped, or to run again. */
export interface SupplyTask {
  户号?: StoredValue
  户名?: StoredValue
  地址?: StoredValue
  任务生成日期?: StoredValue
  口径?: StoredValue
  表身号?: StoredValue
  上期行至?: StoredValue
  本期行至?: StoredValue
  /** "空" when there is none. */
  手机号码?: StoredValue
  停水id?: StoredValue
  复水id?: StoredValue
}

/** "1" asks for those to stop, "2" for those to restore. */
export type SupplyKind = '1' | '2'

const sender = () => {
  const { appId, ltdNo, userNo } = identity()
  return { appId, ltdNo: ltdNo || 1, userNo }
}

export const getMeterStopOpenTask = (
  type: SupplyKind,
  search?: { cardNo: string; address: string },
) => {
  const own = { ...sender(), meterReader: identity().userNo }
  // A search among those to stop names no day.
  const day = search && type === '1' ? {} : { timestamp: showTimeYMD() }
  const body = { ...own, ...day, type, ...search }
  return postMis<SupplyTask[] | ''>('meterService/getMeterStopOpenTask', body)
}

interface SupplyChange {
  cardNo: StoredValue
  /** Who did it, or is to do it. */
  meterReader: string
  /** The day of an order. Empty for what has been done. */
  timestamp: string
}

export interface WaterStop extends SupplyChange {
  /** Empty orders a stop, the id of a task reports it. */
  stopId: StoredValue
  stopReason: string
  stopWay: string
  meterBottom: string
  stopTime: string
  meterPhotoAddr?: string
}

export const uploadStopMeterInfo = (stop: WaterStop) =>
  postMis('meterService/uploadStopMeterInfo', { ...sender(), ...stop })

export interface WaterRestore extends SupplyChange {
  /** Empty orders it, the id of a task reports it. */
  openId: StoredValue
  openTime: string
  openReason?: ''
}

export const uploadOpenMeterInfo = (restore: WaterRestore) =>
  postMis('meterService/uploadOpenMeterInfo', { ...sender(), ...restore })

/** For customers in arrears: 1 stops the water, 3 lets it run again. */
export interface ArrearsSupply {
  clientId: StoredValue
  syscode: 1 | 3
  stopWay?: string
}

export const stopAfterUpload = (param: ArrearsSupply[]) =>
  postMis('copy/stopAfterUpload', { ...identity(), param })
