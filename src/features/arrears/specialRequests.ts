import { IconAdjustments } from '@tabler/icons-vue'
import { dealspecial, specialinfo, type SpecialRequest } from '@/api/specialFees'
import { dictionary, optionsOf } from '@/common/dictionary'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { code, type Form, type Option } from '@/engines/forms'
import { answerOf, NO_DATA, type List } from '@/engines/lists'
import { accepted } from '@/http/mis'
import { storage } from '@/platform/storage'

/** The same day so many months earlier, or the last one of a month that hasn't got it. */
export function monthsBefore(months: number, now = new Date()): string {
  const day = new Date(now.getFullYear(), now.getMonth() - months, 1)
  const length = new Date(day.getFullYear(), day.getMonth() + 1, 0).getDate()
  day.setDate(Math.min(now.getDate(), length))
  return showTimeYMD1(day)
}

type Name = 'specialType' | 'requestBeginDate' | 'requestEndDate'

/** Who asks to have a customer's charges reckoned in another way. */
export function specialRequests(): List<SpecialRequest, Name> {
  const start = {
    specialType: '',
    requestBeginDate: monthsBefore(3),
    requestEndDate: showTimeYMD1(),
  }
  return {
    search: {
      keepsRows: true,
      start,
      fields: [
        {
          name: 'specialType',
          label: '特殊处理类型',
          options: () => optionsOf(dictionary.kind('feespecialtype'), '全部'),
        },
        { name: 'requestBeginDate', label: '开始时间', kind: 'date' },
        { name: 'requestEndDate', label: '结束时间', kind: 'date' },
      ],
    },
    load: async ({ searched }) => answerOf(await specialinfo({ ...start, ...searched }), NO_DATA),
    card: (request) => ({
      icon: IconAdjustments,
      name: text(request.clientname),
      lines: [
        { label: '户号：', value: text(request.clientid) },
        { label: '地址：', value: text(request.clientaddr), wide: true },
        { label: '备注：', value: text(request.requestreason), wide: true },
      ],
    }),
    opens: (request) => ({
      page: '/pages/business/bcopy/handleDetalis',
      hands: { handleItem: request },
    }),
  }
}

interface Decision {
  result: Option
  remark: string
}

const results = [
  { text: '同意', value: '1' },
  { text: '不同意', value: '0' },
]

const asked: [label: string, member: keyof SpecialRequest][] = [
  ['申请工号：', 'requestman'],
  ['申请日期：', 'requestdate'],
  ['申请原因：', 'requestreason'],
  ['申请水量：', 'requestwater'],
  ['申请金额：', 'requestmoney'],
  ['申请违约金：', 'requestlatefee'],
]

/** The decision about the request that the list handed over. */
export function requestDecision(): Form<Decision> | undefined {
  const request = storage.get<SpecialRequest | ''>('handleItem')
  if (!request) return undefined
  const { clientid, clientname, clientaddr, requestid, dealtype } = request
  return {
    id: `special request ${text(requestid)}`,
    customer: { clientId: clientid, clientName: clientname, address: clientaddr },
    values: { result: results[0], remark: '' },
    fields: [
      ...asked.map(([label, member]) => ({
        kind: 'line' as const,
        label,
        text: () => text(request[member]),
      })),
      {
        kind: 'choice',
        name: 'result',
        label: '审批结论：',
        marked: true,
        options: () => results,
        docked: true,
      },
      {
        kind: 'longText',
        name: 'remark',
        label: '审批意见：',
        placeholder: '输入审批意见',
        opensCard: true,
      },
    ],
    actions: [
      {
        text: '提交数据',
        async run({ result, remark }) {
          const decision = {
            clientId: clientid,
            requestId: requestid,
            dealType: dealtype,
            dealResult: code(result),
            ...(remark && { dealRemark: remark }),
          }
          await accepted(dealspecial(decision))
          storage.set('waterdata', { ltdNo: storage.get('ltdno'), ...decision })
          return '修改成功'
        },
      },
    ],
  }
}
