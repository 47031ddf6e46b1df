import { IconNotes } from '@tabler/icons-vue'
import { getProcessRecords, type ProcessRecord } from '@/api/processRecords'
import { text } from '@/common/stored'
import type { List } from '@/engines/lists'
import { forgetHandedOver } from '@/features/workflow'
import type { RecordKind } from './recordKinds'
import { billOf, optionsFor, type RecordQuery } from './recordForm'

/** The label and the value of a record's member. A code has the name that the form shows for it. */
function told({ fields }: RecordKind, record: ProcessRecord, member: keyof ProcessRecord) {
  const field = fields.find(({ record = '', label }) => [record, label].includes(member))
  const stored = text(record[member])
  const options = field ? optionsFor(field) : []
  const value = options.length ? options.findLast(({ value }) => value === stored)?.text : stored
  return { label: `${field?.label ?? member}：`, value: value ?? '' }
}

/** The records of one kind that a bill has. */
export function recordList(kind: RecordKind, query: RecordQuery): List<ProcessRecord> {
  return {
    load() {
      // The next form begins without the record that was opened before.
      forgetHandedOver(kind.key)
      return getProcessRecords(kind.list, billOf(kind, query)).then((rows) => ({ rows }))
    },
    card(record) {
      const [name, ...lines] = kind.lines.map((member) => told(kind, record, member))
      return { icon: IconNotes, nameLabel: name.label, name: name.value, lines }
    },
    opens: (record) => ({
      page: `/pages/data/dmeter/${kind.page}`,
      query: { ...billOf(kind, query), [kind.flag]: 'yes' },
      hands: { [kind.key]: record },
    }),
  }
}
