import { IconMapPin } from '@tabler/icons-vue'
import { getLastReadingDay, getLastSurvey, type LastSurvey, type Survey } from '@/api/census'
import { NothingOpened } from '@/common/problemText'
import { text } from '@/common/stored'
import type { LineActions, Line } from '@/engines/records'
import { showMeter } from './showMeter'

type Surveyed = Survey & LastSurvey & { prevDate?: string | null }

/** The survey that a list has handed over, with what the server tells of it beside its record, if it answers. */
export async function openSurveyed(json = ''): Promise<Surveyed> {
  if (!json) throw new NothingOpened('请先从列表选择')
  const survey = JSON.parse(json) as Survey
  const clientId = text(survey.clientId)
  const [last, days] = await Promise.allSettled([
    getLastSurvey(clientId),
    getLastReadingDay(clientId),
  ])
  return {
    ...survey,
    ...(last.status === 'fulfilled' && last.value.data),
    prevDate: days.status === 'fulfilled' ? days.value.data?.[0]?.prevDate : undefined,
  }
}

export const surveyedLines: Line<Surveyed, 'place'>[] = [
  { label: '用户户号：', shows: 'clientId' },
  { label: '用户姓名：', shows: 'clientName', strong: true },
  {
    label: '用户手机号：',
    shows: ({ newMobileNo, mobileNo }) => text(newMobileNo) || text(mobileNo),
    does: 'call',
  },
  { label: '用户地址：', shows: 'clientAddress', does: 'place' },
  { label: '水表位置：', shows: 'surveyLocation' },
  { label: '上期抄表日：', shows: 'prevDate' },
]

export const surveyLines: Line<Surveyed>[] = [
  { label: '普查人员：', shows: 'surveyUserName' },
  { label: '普查人员电话：', shows: 'surveyUserMobile', does: 'call' },
  { label: '普查时间：', shows: 'surveyDate' },
]

export const actions: LineActions<Surveyed, 'place'> = {
  place: {
    icon: IconMapPin,
    run: ({ clientName, gpspoint }) => showMeter(text(clientName), gpspoint),
  },
}
