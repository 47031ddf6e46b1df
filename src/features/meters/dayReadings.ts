import { getDayDataLog, type DayReading } from '@/api/remoteMeters'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { neededCustomer } from '@/engines/forms/neededCustomer'
import { answerOf, type List } from '@/engines/lists'

/** What a remote meter showed at the end of each day, in this month unless another period is chosen. */
export function dayReadings(clientid = ''): List<DayReading, 'startDate' | 'endDate'> {
  let cardNo = clientid
  const today = showTimeYMD1()
  const thisMonth = { startDate: `${today.slice(0, 8)}01`, endDate: today }

  return {
    loads: 'opened',
    async load({ searched }) {
      cardNo ||= text((await neededCustomer())?.clientId)
      if (!cardNo) return { rows: [] }
      const { startDate, endDate } = { ...thisMonth, ...searched }
      return answerOf(await getDayDataLog(cardNo, endDate, startDate), '')
    },
    search: {
      start: thisMonth,
      fields: [
        { name: 'startDate', label: '开始', kind: 'date' },
        { name: 'endDate', label: '结束', kind: 'date' },
      ],
    },
    card: (day) => ({
      name: text(day.freeze_date),
      lines: [
        { label: '日结底度', value: text(day.meter_num), strong: true },
        { label: '表身号', value: text(day.meter_no) },
        { label: '表id', value: text(day.meter_id) },
        { label: '厂家名称', value: text(day.factory_name) },
        { label: '地址', value: text(day.addr), wide: true },
      ],
    }),
  }
}
