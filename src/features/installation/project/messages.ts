import { IconMessage } from '@tabler/icons-vue'
import { getSmsList, sendSms, type SentMessage } from '@/api/projects'
import { workflowDictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import { ask, stay, type Form } from '@/engines/forms'
import type { List } from '@/engines/lists'
import { billKey, type BillQuery } from '@/features/workflow'

interface Message {
  mobile: string
  content: string
}

/** What the templates leave open; the address of the page fills it in. */
const gaps = ['hostusername', 'engName', 'projectaddress'] as const

export type MessageQuery = BillQuery & Partial<Record<(typeof gaps)[number] | 'tempType', string>>

function templateFor(query: MessageQuery): string {
  const templates = workflowDictionary.kind('fsssesinfodata')
  const template = templates.findLast(({ pam }) => Number(pam) === Number(query.tempType))
  return gaps.reduce(
    (message, gap) => message.replace(`<${gap}>`, () => query[gap] ?? ''),
    text(template?.pav),
  )
}

/** Tells the customer how far his installation is. */
export function messageForm(query: MessageQuery): Form<Message> {
  const { billno } = billKey(query)
  return {
    id: `message ${billno} ${query.tempType}`,
    values: { mobile: '', content: templateFor(query) },
    fields: [
      { kind: 'phone', name: 'mobile', label: '手机号' },
      { kind: 'longText', name: 'content', label: '模板', placeholder: '请填写模板内容' },
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          { at: 'content', text: '请填写模板内容' },
          { at: 'mobile', text: '请填写手机号' },
          {
            at: 'mobile',
            text: '请填写正确格式的手机号',
            wrong: ({ mobile }) => !/^1\d{10}$/.test(mobile),
          },
          ask('是否发送短信'),
        ],
        async run({ mobile, content }) {
          await sendSms(billno, mobile, content)
          return '发送成功'
        },
        after: stay,
      },
    ],
  }
}

export const sentMessages = ({ billno = '', processid = '' }: BillQuery): List<SentMessage> => ({
  size: 20,
  grows: 20,
  load: async ({ page, size }) => ({
    rows: await getSmsList({ billno, processid }, { page, pagenum: size }),
  }),
  card: ({ msrtel, readytime, msrcontent }) => ({
    icon: IconMessage,
    name: text(msrtel),
    lines: [
      { label: '提交时间：', value: text(readytime) },
      { label: '短信内容：', value: text(msrcontent), wide: true },
    ],
  }),
})
