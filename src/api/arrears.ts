import type { StoredValue } from '@/common/stored'
import { forEdition } from '@/config/forEdition'
import { identity, postMis, type MisReply } from '@/http/mis'

const paths = forEdition(
  { tasks: 'fee/getReminderFeeData', visit: 'fee/reminderFeeUpload' },
  { drossard: { tasks: 'fee/getReminderFeeDataNew', visit: 'fee/reminderFeeUploadNew' } },
)

/** The customers in arrears whom the user is to visit, as the JSON text of a list. */
export function getReminderFeeData() {
  const { appId, userNo, ltdNo } = identity()
  return postMis<string>(paths.tasks, { appId, userNo, ltdNo })
}

/** Whether a customer has paid meanwhile; nothing when the server doesn't know. */
export async function hasPaid(clientId: string): Promise<boolean | undefined> {
  const customer = { ...identity(), param: [{ clientId }] }
  const reply = await postMis('fee/getReminderFeeState', customer, 'json', { unasked: true })
  return new Map([
    ['0', true],
    ['1', false],
  ]).get(String(reply.code))
}

export interface ArrearsVisit {
  remiderid: StoredValue
  cardno: StoredValue
  remindResult: string
  /** How the customer was reminded. */
  remidermode: string
  /** The names of its photos, joined by ",". */
  photofile: string
}

/** It has taken the visit if `msg` is 1. */
export type VisitReply = Omit<MisReply, 'msg'> & { msg?: string | number }

export function reminderFeeUpload(visit: ArrearsVisit) {
  const sender = identity()
  const visitor = { remiderUser: sender.userNo, SYSCODE: '' }
  return postMis(paths.visit, { ...sender, param: [{ ...visit, ...visitor }] })
}

/** A period that a customer owes. */
export type OwedPeriod = Partial<Record<'fyrq' | 'sssl' | 'je' | 'znj' | 'bqxz', StoredValue>>

/** All periods that he owes, as the JSON text of a list. */
export const getReminderFeeDetail = (remiderid: string) =>
  postMis<string>('fee/getReminderFeeDetail', { ...identity(), param: [{ remiderid }] })

/** What a customer owes, and how he stands with his water. */
export interface ArrearsRow {
  clientId?: StoredValue
  clientName?: StoredValue
  address?: StoredValue
  linkPhone?: StoredValue
  money?: StoredValue
  balance?: StoredValue
  isstopwater?: StoredValue
  meteraddress?: StoredValue
  waterPriceForm?: StoredValue
  /** How long his water still stays off: "1时20分5秒". */
  djs?: StoredValue
}

interface ArrearsQuery {
  /** "0" who owes, "3" whose water is to run again. */
  feeStatus: string
  clientId?: string
  sheetNo?: string
  startDate?: string
  endDate?: string
}

export const getFeeListArray = ({
  feeStatus,
  clientId = '',
  sheetNo,
  startDate = '',
  endDate = '',
}: ArrearsQuery) => {
  const asked = { feeStatus, clientId, startDate, endDate, sheetNo }
  return postMis<ArrearsRow[] | ''>('copy/getFeeListArray', { ...identity(), ...asked })
}
