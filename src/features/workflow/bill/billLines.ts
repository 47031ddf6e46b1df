import { fileAddress } from '@/api/billForms'
import type { BillColumn } from '@/api/bills'
import type { DictionaryEntry } from '@/api/dictionary'
import { workflowDictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import type { Field } from '@/engines/records'
import { isPoint } from './place'

const isFile = ({ columntype }: BillColumn) => ['file', 'photo'].includes(columntype)

/** Whoever works on a bill sees what he can't change here; the rest stands in his form. */
export const visible = (columns: readonly BillColumn[], works: boolean) =>
  columns.filter(({ ishidden, isrd }) => ishidden === '0' && (!works || isrd === '1'))

type Entries = readonly DictionaryEntry[]

/** The names of codes that are joined by ",". */
function names({ datarule, columnValue, defaultvalue }: BillColumn, dictionary: Entries): string {
  const entries = dictionary.filter(({ pan }) => pan === text(datarule))
  const codes = (text(columnValue) || text(defaultvalue)).split(',')
  return codes.map((code) => entries.findLast(({ pam }) => text(pam) === code)?.pav ?? '').join()
}

function shown(column: BillColumn, dictionary: Entries): string {
  if (['select', 'dbleselect'].includes(column.columntype)) return names(column, dictionary)
  return text(column.columntype === 'cascade' ? column.cascadeColumnValue : column.columnValue)
}

/** The columns as lines, in the engine's order. */
export const billLines = (
  columns: readonly BillColumn[],
  dictionary = workflowDictionary.all(),
): Field<unknown, 'showPlace' | 'showPoint'>[] =>
  columns
    .filter((column) => !isFile(column))
    .map((column) => ({
      label: column.columnname,
      shows: () => shown(column, dictionary),
      does: column.columntype === 'phone' ? 'call' : isPoint(column) ? 'showPoint' : undefined,
    }))

/** What was handed in with the bill, by column. */
export const billFiles = (columns: readonly BillColumn[]) =>
  columns
    .filter(isFile)
    .map(({ columnname, fileData }) => ({
      label: columnname,
      files: (fileData || [])
        .flatMap((entry) => ('fileid' in entry ? [entry] : (entry.data ?? [])))
        .map((file) => ({ name: file.filename, address: fileAddress(file) })),
    }))
    .filter(({ files }) => files.length)
