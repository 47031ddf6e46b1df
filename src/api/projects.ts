import type { StoredValue } from '@/common/stored'
import { accepted, bySuccess, identity, postWorkflow } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { BillFile, BillKey } from './bills'

/** A message that a customer got about his installation. */
export interface SentMessage {
  msrtel: StoredValue
  readytime: StoredValue
  msrcontent: StoredValue
}

/** An engine that says neither yes nor no has sent it. */
export const sendSms = (billno: string, mobile: string, content: string) => {
  const { appId } = identity()
  const sender = { appId, ltdno: storedText('ltdno') || 1, userno: storedText('userno') }
  const request = postWorkflow('sendSms', { ...sender, billno, mobile, content })
  return accepted(bySuccess(request.then((reply) => ({ code: 200, ...reply }))))
}

export async function getSmsList(
  { billno, processid }: BillKey,
  { page, pagenum }: { page: number; pagenum: number },
): Promise<SentMessage[]> {
  const user = { userno: storedText('userno'), ltdno: storedText('ltdno') }
  const body = { billno, processid, ...user, page, pagenum }
  return (await accepted(postWorkflow<SentMessage[]>('getSmsList', body))).data || []
}

/** Documents that belong together. */
export interface Dossier {
  dossierName: string
  data?: readonly BillFile[] | '' | null
}

export const getProjectFile = async (billNo: string): Promise<Dossier[]> =>
  (await accepted(bySuccess(postWorkflow<Dossier[]>('getProjectFile', { billNo })))).data || []

/** What was done on a site that day. Each utility has an endpoint of its own for it, if any. */
export const saveConstructionLog = (endpoint: string, log: BillKey & Record<string, string>) => {
  const user = { userno: storedText('userno'), ltdno: storedText('ltdno') }
  return accepted(postWorkflow(endpoint, { ...user, ...log }, 'json'))
}
