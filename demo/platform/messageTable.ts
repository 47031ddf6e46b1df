/*
 * Makes the sample messages: two lists of texts are written without id and source, which are added
 * when the lists are joined. Times are counted back from the moment of the call.
 */
import type { MessageRecord } from '../../src/api/unifyPlatApi'

/**
 * The codes must match the messageSource values given below. No sample has the source "warning",
 * so that group counts zero.
 */
export const sources = [
  { code: 'task', label: '任务通知' },
  { code: 'notice', label: '系统公告' },
  { code: 'warning', label: '设备告警' },
]

type Text = Omit<MessageRecord, 'id' | 'messageSource'>

const minute = 60_000

export function sampleMessages(): MessageRecord[] {
  const now = Date.now()
  const sent = (minutesAgo: number) => new Date(now - minutesAgo * minute).toISOString()
  // What a message opens is stored as JSON text; null stands for a message that opens nothing.
  const action = (url: string, query: Record<string, unknown>) =>
    JSON.stringify({ app: 'outside', url, query })

  const tasks: Text[] = [
    {
      subject: '6月抄表任务已下发',
      body: '河东片区3本表册共367户，请于25日前完成抄表并上传。',
      read: false,
      sendTime: sent(35),
      extParams: action('抄表任务', { period: '202406', area: 3 }),
    },
    {
      subject: '复核结果待确认',
      body: '表册010203有2户用量异常，复核结果已退回，请现场确认后重新上传。',
      read: false,
      sendTime: sent(190),
      extParams: null,
    },
    ...Array.from({ length: 43 }, (_, index): Text => ({
      subject: `抄表工单${String(20240560 - index)}已完成`,
      body: '工单已由系统归档，无需处理。',
      read: true,
      sendTime: sent(1440 + index * 190),
      extParams: index % 5 ? null : action('工单详情', { id: 20240560 - index }),
    })),
  ]
  const notices: Text[] = [
    {
      subject: '端午节值班安排',
      body: '6月8日至10日由城东抄表一班值班，抢修电话保持畅通。',
      read: false,
      sendTime: sent(1500),
      extParams: null,
    },
    {
      subject: '水价调整说明',
      body: '自7月1日起执行新的阶梯水价，宣传单可到营业厅领取。',
      read: true,
      sendTime: null,
      extParams: null,
    },
  ]
  // Both lists number from 1000, so the letter keeps their ids apart: T1000 to T1044 for the 45
  // tasks, N1000 and N1001 for the notices.
  return [
    ...tasks.map((one, index) => ({ ...one, id: `T${1000 + index}`, messageSource: 'task' })),
    ...notices.map((one, index) => ({ ...one, id: `N${1000 + index}`, messageSource: 'notice' })),
  ]
}
