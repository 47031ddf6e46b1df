import { findStrayMeters, type FoundMeter } from '@/api/census'
import { isSet, text } from '@/common/stored'
import { answerOf, NOTHING_FOUND, refusesEmpty, type List } from '@/engines/lists'
import type { Line } from '@/engines/records'
import { meaning } from './surveyAnswers'

/** Meters without household, on the server. */
export const strayMeters: List<FoundMeter, 'address' | 'meterNo'> = {
  size: 20,
  grows: 20,
  loads: 'searched',
  search: {
    oneAtATime: true,
    focused: true,
    fields: [
      { name: 'address', label: '地址' },
      { name: 'meterNo', label: '表身号', scans: true },
    ],
    refuses: refusesEmpty,
  },
  load: async ({ searched = {}, size }) =>
    answerOf(await findStrayMeters(searched, size), NOTHING_FOUND),
  card: (meter) => ({
    name: text(meter.clientName),
    lines: [
      { label: '地址：', value: text(meter.surveyAddress), wide: true },
      { label: '表身号:', value: text(meter.surveyMeterNo) },
      { label: '口径:', value: text(meter.surveyCaliber) },
    ],
  }),
}

const known = (label: string, shows: keyof FoundMeter, caption?: string): Line<FoundMeter> => ({
  label,
  shows: (meter) => (caption ? meaning(caption, meter[shows]) : text(meter[shows])),
  only: (meter) => isSet(meter[shows]),
})

/** All that the server tells of one. */
export const meterLines = [
  known('普查表身号', 'surveyMeterNo'),
  known('普查口径', 'surveyCaliber', '水表口径'),
  known('水表行至', 'surveyReading'),
  known('普查地址', 'surveyAddress'),
  known('水表位置', 'surveyLocation'),
  known('表箱号', 'meterBoxNo'),
  known('片区', 'areaName', '片区'),
  known('运行情况', 'runCondition'),
  known('备注', 'surveyRemark'),
]
