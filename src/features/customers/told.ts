import { text } from '@/common/stored'
import type { CardLine } from '@/engines/lists'

/** Members of a row under their labels. An address gets a line of its own. */
export const told = <Row extends object>(
  row: Row,
  ...members: (readonly [label: string, member: keyof Row])[]
): CardLine[] =>
  members.map(([label, member]) => ({
    label: `${label}：`,
    value: text(row[member]),
    wide: member === 'address',
  }))
