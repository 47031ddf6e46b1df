import type { StoredValue } from '@/common/stored'
import { Refused } from '@/http/failure'
import { httpUtil, WORKFLOW_BASE } from '@/http/httpUtil'
import { bodyOf, postWorkflow } from '@/http/mis'
import { storedText } from '@/platform/storage'

export interface FlowTotal {
  flowname: string
  total: StoredValue
}

export type FlowFigures = Partial<
  Record<'incompButOverTimeRows' | 'compButNotOverTimeRows' | 'completedRows', FlowTotal[]>
>

/** The user's bills by flow and state. */
export const getWorkFlowStatits = () =>
  postWorkflow<FlowFigures>('getWorkFlowStatits', {
    userno: storedText('userno'),
    ltdno: storedText('ltdno'),
  })

export interface FlowFigure {
  name: string
  count: StoredValue
}

export interface MonthFigure {
  yearmonth: string
  count: StoredValue
}

/** Each a list of rows with three values. */
export type Rank = Partial<Record<'已完成' | '未完成', StoredValue[][]>>

/** These answer without an envelope, unless they refuse. */
async function figures<T extends object>(name: string): Promise<T> {
  const reply = await bodyOf(httpUtil.post<T>(WORKFLOW_BASE + name))
  if ('code' in reply) throw new Refused({ data: reply })
  return reply
}

export const billStatistics = () => figures<FlowFigure[]>('billStatistics')

export const getCompletion = () => figures<MonthFigure[]>('getCompletion')

export const getCompletionRank = () => figures<Rank>('getCompletionRank')
