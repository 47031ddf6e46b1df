import type { BillRow } from '@/api/billLists'
import { text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import type { CardContent, CardLine, CardTag } from '@/engines/lists'
import { workflowEdition } from '../edition'
import { flowIcon } from './flowIcon'

/** The first that applies; a bill in order has none. */
const states: readonly [keyof BillRow, string, CardTag][] = [
  ['是否超时', '1', { text: '超时', kind: 'bad', strong: true }],
  ['是否预警', '9', { text: '预警', kind: 'warn', strong: true }],
  ['单据状态', '4', { text: '退回', kind: 'bad' }],
  ['上一处理结果', '2', { text: '退回', kind: 'bad' }],
]

const levels: Record<string, CardTag> = {
  0: { text: '急', kind: 'bad', strong: true },
  1: { text: '高', kind: 'warn' },
  2: { text: '中', kind: 'accent' },
  3: { text: '低', kind: 'ok' },
}

export const billBadge = (bill: BillRow): CardTag | undefined =>
  states.find(([member, value]) => text(bill[member]) === value)?.[2]

/** The members of a bill that a list tells, by their labels. */
export type BillLines = Readonly<Record<string, keyof BillRow>>

const line = (label: string, value: string, also?: Partial<CardLine>): CardLine => ({
  label: `${label}：`,
  value,
  ...also,
})

/** A bill in any of the lists: what it is about and where; `lines` say the rest. */
export function billCard(bill: BillRow, lines: BillLines): CardContent {
  const told = Object.entries(lines).map(([label, member]) => [label, text(bill[member])])
  const level = thisArea.billlevel && levels[text(bill.billlevel)]
  return {
    icon: flowIcon(text(bill.流程名称) || text(bill.标题)),
    badge: billBadge(bill),
    name: text(bill.标题),
    tags: level ? [level] : [],
    lines: [
      line('地址', text(bill.地址), { wide: true }),
      ...told
        .filter(([, value]) => value)
        .map(([label, value]) => {
          const isStep = lines[label].startsWith('当前')
          const red = isStep && workflowEdition.urgentSteps.includes(value)
          return line(label, value, { strong: isStep, red })
        }),
    ],
  }
}
