import {
  getSurveyedBooks,
  getSurveys,
  type AuditState,
  type Survey,
  type SurveyedBook,
  type SurveyKey,
  type SurveyPlace,
} from '@/api/census'
import { text } from '@/common/stored'
import { answerOf, type List } from '@/engines/lists'
import type { MisReply } from '@/http/mis'
import { originTags, stateTags, surveyCard } from './surveyCard'

/** These replies show what they hold, whatever their `code`. */
const shown = <Row>(reply: MisReply<Row[]>) =>
  answerOf(Array.isArray(reply.data) ? { ...reply, code: 200 } : reply, '')

const states: readonly AuditState[] = ['2', '3']

/** Meter books with surveys to audit, or audited ones. */
export const surveyedBooks: List<SurveyedBook> = {
  tabs: ['待审核', '已审核'],
  load: async ({ tab }) => shown(await getSurveyedBooks(states[tab])),
  card: ({ sheetNo, sheetName, communityNo, areaName }) => ({
    name: `${text(sheetNo)} (${text(sheetName)})`,
    lines: [
      { label: '小区号：', value: text(communityNo) },
      { label: '抄表区域：', value: text(areaName) },
    ],
  }),
  opens: ({ areaName, communityNo, sheetNo }) => ({
    page: '/pages/data/census/auditcensusLists',
    query: { areaName, communityNo, sheetNo },
  }),
}

/** The surveys of one book. */
export const surveysIn = (place: SurveyPlace): List<Survey, SurveyKey> => ({
  tabs: ['待审核', '已普查'],
  readsAhead: true,
  counts: async (shown) => shown.map((rows) => rows?.length ?? 0),
  search: {
    oneAtATime: true,
    fields: [
      { name: 'clientId', label: '户号' },
      { name: 'address', label: '地址' },
      { name: 'clientName', label: '户名' },
      { name: 'mobileNo', label: '手机号码' },
    ],
  },
  async load({ tab, searched }) {
    const [[key, sought]] = [...Object.entries(searched ?? {}), ['clientId', '']]
    return shown(await getSurveys(place, states[tab], key as SurveyKey, sought))
  },
  card: (survey, tab) =>
    surveyCard(survey, [originTags(survey), stateTags(survey)], { dispatched: tab === 1 }),
  opens: (survey, tab) => ({
    page: `/pages/data/census/${tab ? 'censusComplete' : 'censusDetails'}`,
    query: { json: JSON.stringify(survey), ...place },
  }),
})

/** The survey that the list has handed to this page, if it was opened for an audit. */
export function handedSurvey({
  json,
  ...place
}: Partial<SurveyPlace> & { json?: string }): Survey | undefined {
  if (!json) return undefined
  const survey = JSON.parse(json) as Survey
  const { areaName = survey.areaName, sheetNo = survey.sheetNo, communityNo } = place
  const mobileNo = text(survey.newMobileNo) || survey.mobileNo
  return { ...survey, mobileNo, areaName, sheetNo, communityNo }
}
