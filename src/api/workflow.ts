import type { DictionaryEntry } from '@/common/dictionary'
import { settings } from '@/config/settings'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf, postWorkflow } from '@/http/mis'
import { absoluteUrl } from '@/platform/http'
import { storedText } from '@/platform/storage'

export interface FlowStep {
  stepname: string
  nodetype: string
}

/** A business flow and its steps; "1" in `ismeterreading`: the reading screens may start it. */
export interface Flow {
  formcode: string
  flowname: string
  ismeterreading?: string
  stepname: FlowStep[]
}

/** A flow that may be applied for, as the workflow platform lists it. */
export interface AllowedFlow {
  ddValueDisplay: string
  ddValueActual: string
}

export interface AllowedFlows {
  records?: AllowedFlow[]
  total?: number
}

export const getDataDictionary = (ltdno: string, key = '') =>
  postWorkflow<DictionaryEntry[]>('getDataDictionary', { key, ltdno })

export const getFlowStepList = () =>
  postWorkflow<Flow[]>('getFlowStepList', { userno: storedText('userno') })

/** The same flows in an older form: a flow's code is its element 0. */
export const getFlowcode = () =>
  postWorkflow<({ 0: string } & Partial<Flow>)[]>('getFlowcode', { userno: storedText('userno') })

export const getAllowedFlows = () => {
  const url =
    absoluteUrl(settings.workflowPlatformUrl) + 'api-workflow/sys-dd-value/queryPageByDdCode'
  const query = {
    page: 1,
    size: 100,
    ddCode: 'allowedAppApply',
    ddValueStatus: '',
    ddValueDisplay: '',
  }
  return bodyOf(httpUtil.get<AllowedFlows>(url, query, {}, 1))
}
