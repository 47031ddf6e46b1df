import { fileAddress, getDynamicdDictionary } from '@/api/billForms'
import type { BillColumn, BillFile } from '@/api/bills'
import { workflowDictionary } from '@/common/dictionary'
import type { DictionaryEntry } from '@/common/dictionary'
import { text } from '@/common/stored'
import type { ReadOnlyField } from '@/engines/records'
import { isPoint } from './billPlace'

const isFile = ({ columntype }: BillColumn) => ['file', 'photo'].includes(columntype)

/** Whoever works on a bill sees what he can't change here; the rest stands in his form. */
export const visible = (columns: readonly BillColumn[], works: boolean) =>
  columns.filter(({ ishidden, isrd }) => ishidden === '0' && (!works || isrd === '1'))

type Entries = readonly DictionaryEntry[]

const isCoded = ({ columntype }: BillColumn) => ['select', 'dbleselect'].includes(columntype)

/** The names of codes that are joined by ",". */
function names({ datarule, columnValue, defaultvalue }: BillColumn, dictionary: Entries): string {
  const entries = dictionary.filter(({ pan }) => pan === text(datarule))
  const codes = (text(columnValue) || text(defaultvalue)).split(',')
  return codes.map((code) => entries.findLast(({ pam }) => text(pam) === code)?.pav ?? '').join()
}

/** The lists that the columns need and only the engine has. */
export async function namesFromEngine(columns: readonly BillColumn[]): Promise<DictionaryEntry[]> {
  const unknown = columns.filter(
    (column) =>
      isCoded(column) &&
      (text(column.columnValue) || text(column.defaultvalue)) &&
      !workflowDictionary.kind(text(column.datarule)).length,
  )
  const kinds = [...new Set(unknown.map(({ datarule }) => text(datarule)).filter(Boolean))]
  const lists = kinds.map(async (pan) =>
    (await getDynamicdDictionary(pan)).map(({ value, text }) => ({ pan, pam: value, pav: text })),
  )
  // Without its list a column stays empty, as it would with a code that nobody knows.
  const found = await Promise.allSettled(lists)
  return found.flatMap((list) => (list.status === 'fulfilled' ? list.value : []))
}

function shown(column: BillColumn, dictionary: Entries): string {
  if (isCoded(column)) return names(column, dictionary)
  return text(column.columntype === 'cascade' ? column.cascadeColumnValue : column.columnValue)
}

/** The columns as lines, in the engine's order. */
export const billLines = (
  columns: readonly BillColumn[],
  dictionary = workflowDictionary.all(),
): ReadOnlyField<unknown, 'showPlace' | 'showPoint'>[] =>
  columns
    .filter((column) => !isFile(column))
    .map((column) => ({
      label: column.columnname,
      shows: () => shown(column, dictionary),
      does: column.columntype === 'phone' ? 'call' : isPoint(column) ? 'showPoint' : undefined,
    }))

interface FileGroup {
  name: string
  data: readonly BillFile[]
}

const groupsIn = ({ fileData }: BillColumn): FileGroup[] =>
  (fileData || []).map((entry) =>
    'fileid' in entry
      ? { name: '', data: [entry] }
      : { name: text(entry.name), data: entry.data || [] },
  )

/** What was handed in with the bill, by column and by the names of its groups. */
export const billFiles = (columns: readonly BillColumn[]) =>
  columns
    .filter(isFile)
    .flatMap((column) => {
      const groups = groupsIn(column)
      return [...new Set(groups.map(({ name }) => name))].map((name) => ({
        label: [column.columnname, name].filter(Boolean).join(' '),
        files: groups
          .filter((group) => group.name === name)
          .flatMap(({ data }) => data)
          .map((file) => ({ name: file.filename, address: fileAddress(file) })),
      }))
    })
    .filter(({ files }) => files.length)

/** The same without those that the form of whoever works on the bill holds. */
export const attachments = (columns: readonly BillColumn[], works: boolean) =>
  billFiles(
    visible(columns, false).map((column) => {
      const inForm = works && column.isrd !== '1' ? text(column.columnValue).split(',') : []
      const fileData = groupsIn(column).map(({ name, data }) => ({
        name,
        data: data.filter(({ fileid }) => !inForm.includes(fileid)),
      }))
      return { ...column, fileData }
    }),
  )
