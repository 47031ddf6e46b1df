import { identity, postMis } from '@/http/mis'

/** Why a meter is changed. */
export interface ChangeReason {
  name: string
  value: string
}

/** The reasons for a type of change. */
export const getChangeReson = (changetabletype: string) =>
  postMis<ChangeReason[]>('meterService/getChangeReson', {
    ltdNo: identity().ltdNo,
    changetabletype,
  })

export interface ChangeOrder {
  clientid: string
  /** Codes of the worker, the type and the reason. */
  tableclerk: string
  changetabletype: string
  changetablereson: string
}

export const createChangeTableTask = (order: ChangeOrder) => {
  const { clientid, tableclerk, changetabletype, changetablereson } = order
  const wanted = { clientid, tableclerk, changetabletype, changetablereson }
  return postMis('meterService/createChangeTableTask', { ...identity(), ...wanted })
}

export interface DismantleOrder {
  clientId: string
  /** Codes of the worker and the type. */
  tableClerk: string
  downTableType: string
}

export const createDownMeter = ({ clientId, tableClerk, downTableType }: DismantleOrder) =>
  postMis('meterService/createDownMeter', {
    ...identity(),
    clientId,
    tableClerk,
    downTableType,
  })
