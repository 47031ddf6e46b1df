import { accepted, bySuccess, postWorkflow } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { BillKey } from './bills'
import type { StoredValue } from './StoredValue'

/** What the staff note while a bill is worked on, as the engine lists it: a member a caption. */
export type ProcessRecord = Record<string, StoredValue>

export type SavesRecord =
  'addSurveyData' | 'addMaterData' | 'addVerifData' | 'addBuidData' | 'addunitsetData'

export type ListsRecords =
  'getSurveyList' | 'getMaterList' | 'getVerifList' | 'getBuildList' | 'getProjunitList'

const user = () => ({ userno: storedText('userno'), ltdno: storedText('ltdno') })

/** Adds a record, or changes the one whose number it has. Some engines take it as a form. */
export const saveProcessRecord = (
  endpoint: SavesRecord,
  record: BillKey & Record<string, string>,
  type: 'json' | '',
) =>
  accepted(
    bySuccess(postWorkflow(endpoint, { data: JSON.stringify({ ...user(), ...record }) }, type)),
  )

export async function getProcessRecords(
  endpoint: ListsRecords,
  { billno, processid }: BillKey,
): Promise<ProcessRecord[]> {
  const request = postWorkflow<ProcessRecord[]>(endpoint, { ...user(), billno, processid })
  return (await accepted(bySuccess(request))).data || []
}
