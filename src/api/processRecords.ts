import type { StoredValue } from '@/common/stored'
import { accepted, bySuccess, postWorkflow } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { BillKey } from './bills'

/** What the staff note while a bill is worked on, as the engine lists it: a member a caption. */
export interface ProcessRecord {
  编号?: StoredValue
  工程编号?: StoredValue
  受理编号?: StoredValue
  进度编号?: StoredValue
  备注?: StoredValue
  查勘日期?: StoredValue
  查勘内容?: StoredValue
  查勘人员?: StoredValue
  查勘结论?: StoredValue
  水表厂家?: StoredValue
  水表类型?: StoredValue
  水表型号?: StoredValue
  口径?: StoredValue
  数量?: StoredValue
  用水类别?: StoredValue
  验收日期?: StoredValue
  验收项目?: StoredValue
  验收人?: StoredValue
  验收结论?: StoredValue
  验收部门?: StoredValue
  施工起始时间?: StoredValue
  施工结束时间?: StoredValue
  施工单位?: StoredValue
  口径数量?: StoredValue
  工程负责人?: StoredValue
  操作人员?: StoredValue
  操作日期?: StoredValue
  响应情况?: StoredValue
  发包合同编号?: StoredValue
}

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
