import { getMeterSurvey, type EarlierSurvey } from '@/api/customers'
import { text } from '@/common/stored'
import { neededCustomer } from '@/engines/forms/neededCustomer'
import { answerOf, type List } from '@/engines/lists'

/** The surveys of a customer's meter, each to be changed on the survey page. */
export const meterSurveys = (clientId = ''): List<EarlierSurvey> => ({
  async load() {
    clientId ||= text((await neededCustomer())?.clientId)
    return clientId ? answerOf<EarlierSurvey>(await getMeterSurvey(clientId)) : {}
  },
  card: (survey) => ({
    name: text(survey.cardname),
    lines: [
      { label: '地址：', value: text(survey.address), wide: true },
      { label: '表身号：', value: text(survey.meterno) },
      { label: '铅封号：', value: text(survey.sealno) },
    ],
  }),
  opens: (survey) => ({
    page: '/pages/data/waterMeterModify',
    query: { toForm: 'record' },
    // A survey doesn't say whose meter it was.
    hands: { waterNews: JSON.stringify({ clientId, ...survey }) },
  }),
})
