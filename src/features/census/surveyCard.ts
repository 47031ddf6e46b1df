import type { Survey } from '@/api/census'
import { isSet, text } from '@/common/stored'
import { showTimeYMD } from '@/common/util'
import type { CardContent, CardLine, CardTag } from '@/engines/lists'

/** A task counts as overdue on the day for which it is planned. */
export const isOverdue = (planDate: unknown): boolean =>
  isSet(planDate) && text(planDate).split(' ')[0].replaceAll('-', '') <= showTimeYMD()

const origins: Record<string, CardTag> = {
  1: { text: '派发', kind: 'accent' },
  2: { text: '新建', kind: 'accent' },
}
const states: Record<string, CardTag> = {
  1: { text: '进行中', kind: 'warn' },
  4: { text: '驳回', kind: 'warn' },
}
const overdue: CardTag = { text: '逾期', kind: 'bad' }

export const originTags = ({ surveyType }: Survey) => origins[text(surveyType)] ?? []
export const stateTags = ({ status }: Survey) => states[text(status)] ?? []

const known = (label: string, value: unknown, look?: Partial<CardLine>): CardLine[] =>
  isSet(value) ? [{ label, value: text(value), ...look }] : []

/** A customer to survey. `dispatched`: the day on which he was given out matters now. */
export const surveyCard = (
  survey: Survey,
  tags: readonly (CardTag | readonly CardTag[])[],
  { dispatched = false } = {},
): CardContent => ({
  name: text(survey.clientName),
  tags: [...tags.flat(), ...(isOverdue(survey.planDate) ? [overdue] : [])],
  lines: [
    ...known('用户地址：', survey.clientAddress, { wide: true }),
    { label: '户号：', value: text(survey.clientId) },
    { label: '表身号：', value: text(survey.meterNo) },
    ...(dispatched ? known('派发时间：', survey.assignDate) : []),
    ...known('计划完成时间：', survey.planDate),
    ...known('驳回原因：', survey.backReason, { wide: true, red: true }),
  ],
})
