import { saveDelayed } from '@/api/specialApplications'
import { optionsOf, workflowDictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { ask, code, type Field, type Form, type Option } from '@/engines/forms'
import { billKey, type BillQuery } from '@/features/workflow'

interface Application {
  kind?: Option
  advantime: string
  oldtime: string
  newtime: string
  applyinfo: string
}

const isArrival = ({ currentstep }: BillQuery) => currentstep === '到场'

/** What the two dates mean, by the kind of the application. */
const dates: Record<string, { oldtime?: string; newtime?: string }> = {
  1: { oldtime: '计划完成时间', newtime: '延时完成时间' },
  2: { oldtime: '开始暂停时间', newtime: '结束暂停时间' },
  3: { newtime: '结束时间' },
  4: { oldtime: '申请恢复时间' },
}

const dateFields = Object.entries(dates).flatMap(([kind, labels]) =>
  Object.entries(labels).map(([name, label]): Field<Application> => ({
    kind: 'date',
    name: name as 'oldtime' | 'newtime',
    label,
    marked: true,
    years: [70, 10],
    toCome: name === 'newtime' || undefined,
    shown: (application) => Number(code(application.kind)) === Number(kind),
  })),
)

const reason = {
  kind: 'longText',
  name: 'applyinfo',
  label: '申请原因',
  placeholder: '请填写申请原因',
} as const

/** Asks for a delay of a bill, a pause, its end, its resumption or a meter. */
export function application(query: BillQuery): Form<Application> {
  const bill = billKey(query)
  const today = showTimeYMD1()
  return {
    id: `application ${bill.billno}`,
    values: { kind: undefined, advantime: '', oldtime: today, newtime: today, applyinfo: '' },
    fields: [
      {
        kind: 'choice',
        name: 'kind',
        label: '业务类型',
        marked: true,
        options: () => optionsOf(workflowDictionary.kind('verifiertype')),
      },
      { kind: 'line', label: '单据编号', text: () => bill.billno },
      {
        kind: 'date',
        name: 'advantime',
        label: '到场时限',
        marked: true,
        shown: () => isArrival(query),
      },
      ...dateFields,
      reason,
    ],
    actions: [
      {
        text: '提交数据',
        before: [ask()],
        async run({ kind, ...application }) {
          const verifiertype = code(kind)
          return text((await saveDelayed({ ...bill, ...application, verifiertype })).msg)
        },
      },
    ],
  }
}

type Limits = Pick<Application, 'advantime' | 'newtime' | 'applyinfo'>

/** Some servers leave the seconds out, which a chosen time has. */
const isLater = (limit: string, than: string) => {
  const [one, other] = [limit, than].map((text) => (text.length === 16 ? `${text}:00` : text))
  return one > other
}

/** Asks for more time for a work order, which has limits to the minute. */
export function delay(
  query: BillQuery & { completelimit?: string; presentlimit?: string },
): Form<Limits> {
  const bill = billKey(query)
  const { completelimit = '', presentlimit = '' } = query
  const arrives = isArrival(query)
  const limit = { kind: 'date', time: true, marked: true } as const
  const told = {
    业务类型: '单据延迟',
    单据编号: bill.billno,
    ...(arrives && { 原到场时限: presentlimit }),
    原完成时限: completelimit,
  }
  return {
    id: `delay ${bill.billno}`,
    values: { advantime: presentlimit, newtime: completelimit, applyinfo: '' },
    fields: [
      ...Object.entries(told).map(
        ([label, value]) => ({ kind: 'line', label, text: () => value }) as const,
      ),
      { ...limit, name: 'advantime', label: '到场时限', shown: () => arrives },
      { ...limit, name: 'newtime', label: '完成时限' },
      reason,
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          {
            at: 'newtime',
            text: '选择的时限要大于原时限！',
            when: () => arrives,
            wrong: ({ advantime, newtime }) =>
              !isLater(advantime, presentlimit) && !isLater(newtime, completelimit),
          },
          {
            at: 'newtime',
            text: '完成时限要大于到场时限！',
            when: () => arrives,
            wrong: ({ advantime, newtime }) => isLater(advantime, newtime),
          },
          {
            at: 'newtime',
            text: '新完成时限时限要大于原完成时限!',
            when: () => !arrives,
            wrong: ({ newtime }) => !isLater(newtime, completelimit),
          },
          ask(),
        ],
        async run({ advantime, newtime, applyinfo }) {
          const reply = await saveDelayed({
            ...bill,
            oldtime: completelimit,
            oldadvantime: arrives ? presentlimit : '',
            newtime,
            advantime: arrives ? advantime : '',
            applyinfo,
            verifiertype: '1',
          })
          return text(reply.msg)
        },
      },
    ],
  }
}
