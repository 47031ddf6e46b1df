import { saveProcessRecord, type ProcessRecord } from '@/api/processRecords'
import { optionsOf, workflowDictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import {
  ask,
  codes,
  optionOf,
  startAgain,
  type Check,
  type Field,
  type Form,
  type Option,
} from '@/engines/forms'
import { billKey, handedOver, type BillQuery } from '@/features/workflow'
import { storedText } from '@/platform/storage'
import { installationEdition } from '../edition'
import { captionOf, type RecordField, type RecordKind } from './recordKinds'

export type RecordQuery = BillQuery & Partial<Record<RecordKind['flag'], string>>

type Answers = Record<string, string | Option | undefined>

/** What names the bill of a record, as this kind wants it. */
export const billOf = ({ bill }: RecordKind, query: BillQuery) => ({
  ...billKey(query),
  ...(bill.includes('workno') && { workno: query.workno ?? '' }),
})

/** What there is to choose; nothing where the user types. */
export const optionsFor = ({ kind, caption }: RecordField): Option[] =>
  optionsOf(
    kind ? workflowDictionary.kind(kind) : caption ? workflowDictionary.caption(caption) : [],
  )

const isChosen = ({ kind, caption }: RecordField) => Boolean(kind ?? caption)

function formField(field: RecordField): Field<Answers> {
  const { member: name, label, date, marked } = field
  if (date) return { kind: 'date', name, label, marked: true, years: [date, 2] }
  if (isChosen(field))
    return { kind: 'choice', name, label, marked, options: () => optionsFor(field) }
  return { kind: 'text', name, label, marked }
}

function checkOf({ member: at, needs, named }: RecordField): Check<Answers>[] {
  if (!needs) return []
  const isNameless = (answers: Answers) => !(answers[at] as Option | undefined)?.text
  return [{ at, text: needs }, ...(named ? [{ at, text: needs, wrong: isNameless }] : [])]
}

function firstAnswer(field: RecordField, record: ProcessRecord | undefined): Answers[string] {
  const stored = text(record?.[captionOf(field)])
  if (field.date) return stored.slice(0, 10) || showTimeYMD1()
  if (!isChosen(field)) return stored
  if (field.person && !record) return { text: storedText('username'), value: storedText('userno') }
  return optionOf(stored, optionsFor(field))
}

/** A record of an installation bill: a new one, or one that the list has handed over. */
export function recordForm(kind: RecordKind, query: RecordQuery): Form<Answers> {
  const bill = billOf(kind, query)
  const record = query[kind.flag] === 'yes' ? (handedOver(kind.key) as ProcessRecord) : undefined
  const number = text(record?.编号)
  const silent = Object.entries(kind.silent ?? {}).map(([to, from]) => [to, text(record?.[from])])
  const values: Answers = {
    ...Object.fromEntries(kind.fields.map((field) => [field.member, firstAnswer(field, record)])),
    remark: text(record?.备注),
  }
  const { member, label = '', always } = kind.number
  return {
    id: `${kind.save} ${bill.billno} ${number}`,
    isNew: !number,
    values,
    fields: [
      ...kind.fields.map(formField),
      ...((number || always) && label
        ? [{ kind: 'line', label, text: () => number } as const]
        : []),
      { kind: 'longText', name: 'remark', label: '备注' },
    ],
    actions: [
      ...(kind.keepsAnswers ? [] : [startAgain<Answers>(values)]),
      {
        text: '保存',
        before: [...kind.fields.flatMap(checkOf), ask()],
        async run(answers) {
          const packet = {
            ...bill,
            ...Object.fromEntries(silent),
            ...codes(answers),
            [member]: number,
          }
          const type = kind.alwaysForm || installationEdition.sendsForms ? '' : 'json'
          return text((await saveProcessRecord(kind.save, packet, type)).msg)
        },
      },
    ],
  }
}
