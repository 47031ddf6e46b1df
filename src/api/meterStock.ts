import { identity, postMis } from '@/http/mis'

interface Batch {
  /** Codes of the dictionary. The store may stay open. */
  meterType: string
  store: string
  /** Joined by ",". */
  meterNos: string
  remark: string
}

export interface BatchIn extends Batch {
  inType: string
  factory: string
  model: string
  caliber: string
}

export interface BatchOut extends Batch {
  outType: string
  /** The project that the meters are for. */
  workNo: string
}

/** Books meters straight into the business server's own stock. */
export const meterIn = ({
  inType,
  factory,
  model,
  meterType,
  caliber,
  store,
  meterNos,
  remark,
}: BatchIn) =>
  postMis('meterService/meterIn', {
    ...identity(),
    inType,
    factory,
    model,
    meterType,
    caliber,
    store,
    meterNos,
    remark,
  })

export const meterOut = ({ outType, workNo, meterType, store, meterNos, remark }: BatchOut) =>
  postMis('meterService/meterOut', {
    ...identity(),
    outType,
    workNo,
    meterType,
    store,
    meterNos,
    remark,
  })

export interface MeterSwap {
  clientId1: string
  meterNo1: string
  clientId2: string
  meterNo2: string
}

/** Each of two customers gets the number of the other's meter. */
export const displaceMeterNo = ({ clientId1, meterNo1, clientId2, meterNo2 }: MeterSwap) => {
  const { ltdNo, userNo } = identity()
  const swap = { clientId1, meterNo1, clientId2, meterNo2 }
  return postMis('userInfo/displaceMeterNo', { ltdNo, userNo, ...swap })
}
