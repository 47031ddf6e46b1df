import { fileAddress, getCascadeDataForNew, getDynamicdDictionary } from '@/api/billForms'
import type { BillColumn } from '@/api/bills'
import { optionsOf, workflowDictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { isMobile, NOT_A_MOBILE } from '@/common/util/texts'
import {
  code,
  optionOf,
  scanned,
  type Aid,
  type Check,
  type Field,
  type Option,
} from '@/engines/forms'
import { billPhotos, workflowPhotos, type Photo, type PhotoAlbum } from '@/engines/photos'
import { thisArea } from '@/config/thisArea'
import { storedText } from '@/platform/storage'
import { workflowEdition } from './edition'

/** A column as a form fills it in. */
export interface FormColumn extends BillColumn {
  /** Options that came along with it. */
  options?: readonly Option[]
}

/** Each answer by the code of its column. */
export type Answers = Record<string, string | Option | Option[] | Photo[] | undefined>

export const isShown = ({ ishidden, columntype }: BillColumn) =>
  ishidden === '0' && columntype !== 'form'
export const isEditable = (column: BillColumn) => isShown(column) && column.isrd !== '1'
export const isPhoto = ({ columntype }: BillColumn) => ['photo', 'file'].includes(columntype)

/** The list of the phone, else one that only the engine knows. */
function optionsFor({ options, datarule }: FormColumn): Option[] | Promise<Option[]> {
  const known = options ?? optionsOf(workflowDictionary.kind(text(datarule)))
  return known.length ? [...known] : getDynamicdDictionary(text(datarule))
}

/** What the form shows of a column, else what the column holds. */
export const currentValue = (column: BillColumn, answers: Answers): string =>
  column.columncode in answers
    ? code(answers[column.columncode])
    : text(column.columnValue) || text(column.defaultvalue)

const parentOf = ({ columntype, datarule }: BillColumn) =>
  columntype === 'cascade' ? text(datarule).split('-')[0] : undefined

/** What has to be chosen before a list is asked for. Most engines give one without that, too. */
const lackedBy = (parent: BillColumn | undefined, answers: Answers) =>
  workflowEdition.handlesWorkOrders && parent && !currentValue(parent, answers)
    ? `请先选择${parent.columnname}`
    : undefined

/** A list that depends on an answer loses its own answer with it, and so do those that depend on that one. */
function forgetBelow(code: string, columns: readonly BillColumn[], answers: Answers): void {
  for (const below of columns.filter((column) => parentOf(column) === code)) {
    answers[below.columncode] = undefined
    forgetBelow(below.columncode, columns, answers)
  }
}

/** Texts that the engine requires may not be longer. */
const LONGEST = 100

/** Where bills are handled without a network, photos are on record until they can go out. */
function photosOf(
  column: FormColumn,
  { billno, owner }: { billno: string; owner?: string },
): PhotoAlbum {
  // Where an address was typed in, it counts for the bills, not for the pictures of their online form.
  if (!thisArea.isShowAgency || !billno) return workflowPhotos(thisArea.URL_BASE)
  const kept = billPhotos({ billno, column: column.columncode, owner })
  const onServer = firstAnswer(column) as Photo[]
  return { ...kept, earlier: async () => [...onServer, ...(await kept.earlier!())] }
}

/** The field for a column, whatever its kind. `place` brings the point for one of coordinates. */
export function fieldOf(
  column: FormColumn,
  bill: { billno: string; owner?: string; step: { data: readonly FormColumn[] } },
  place?: Aid,
): Field<Answers> {
  const { columncode: name, columnname: label, columntype } = column
  const required = column.isblank === '1'
  const common = {
    name,
    label,
    marked: required,
    locked: () => column.isrd === '1',
    changed: (answers: Answers) => forgetBelow(name, bill.step.data, answers),
  }
  switch (columntype) {
    case 'date':
      return { ...common, kind: 'date' }
    case 'dates':
      return { ...common, kind: 'date', time: true }
    case 'select':
      return { ...common, kind: 'choice', options: () => optionsFor(column) }
    case 'dbleselect':
      return { ...common, kind: 'choices', options: () => optionsFor(column) }
    case 'cascade': {
      const parent = bill.step.data.find(({ columncode }) => columncode === parentOf(column))
      return {
        ...common,
        kind: 'choice',
        lacks: (answers) => lackedBy(parent, answers),
        options: (answers) =>
          getCascadeDataForNew({
            type: text(column.datarule),
            parentValue: parent ? currentValue(parent, answers) : '',
            bColumn: name,
          }),
      }
    }
    case 'photo':
    case 'file':
      return { ...common, kind: 'photos', album: photosOf(column, bill), max: 9 }
    case 'textarea':
      return {
        ...common,
        kind: 'longText',
        placeholder: '请输入内容',
        maxLength: required ? LONGEST : 200,
      }
    case 'phone':
      return { ...common, kind: 'phone' }
    default: {
      const numeric = columntype === 'number' || undefined
      const aid = label.includes('表身号') ? scanned : label.includes('经纬度') ? place : undefined
      return { ...common, kind: 'text', numeric, aid, maxLength: required ? LONGEST : undefined }
    }
  }
}

const formats: Partial<Record<string, { text: string; fits(value: string): boolean }>> = {
  phone: { text: NOT_A_MOBILE, fits: isMobile },
  email: { text: '邮箱格式不正确', fits: (value) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(value) },
}

/** What must be right at a column that has to be filled in. */
export function checksOf({
  columncode: at,
  columnname,
  columntype,
  isrd,
}: BillColumn): Check<Answers>[] {
  // The form only shows such a column: its value has to be added to the customer's record.
  const onRecord = isrd === '1' ? `客户档案缺少${columnname}，请先补全档案` : undefined
  const check = (text: string, fits: (value: string) => boolean): Check<Answers> => ({
    at,
    text: onRecord ?? text,
    wrong: (answers) => !fits(code(answers[at])),
  })
  const format = formats[columntype]
  return [
    check(`${columnname}不能为空`, Boolean),
    ...(format ? [check(format.text, format.fits)] : []),
  ]
}

const staffKinds = ['Tableclerk', 'changeuser', 'copyuser', 'stopwateruser', 'user']

/** Those that the engine has already, by their ids. */
export const photosOnServer = (fileids: string): Photo[] =>
  fileids
    .split(',')
    .filter(Boolean)
    .map((fileid) => ({ path: fileAddress({ fileid }), name: fileid, state: 'sent' }))

/**
 * What stands in the form when it opens: the current value, else the default, else what is usual. A bill that waits on
 * the phone is done on another day than it is sent: its dates stay empty. Of a new one nothing is usual.
 */
export function firstAnswer(
  column: FormColumn,
  { isKept = false, isNew = false } = {},
): Answers[string] {
  const { columntype, isrd } = column
  const kind = text(column.datarule)
  const value = text(column.columnValue) || text(column.defaultvalue)
  const known = column.options ?? optionsOf(workflowDictionary.kind(kind))
  switch (columntype) {
    case 'select': {
      const isUser = isrd !== '1' && staffKinds.includes(kind) && !isNew && !(isKept && value)
      return optionOf(isUser ? storedText('userno') : value, known)
    }
    case 'dbleselect':
      return value.split(',').flatMap((each) => optionOf(each, known) ?? [])
    case 'cascade':
      return value ? { text: text(column.cascadeColumnValue), value } : undefined
    case 'date':
    case 'dates':
      return value || (isrd === '1' || isKept || isNew ? '' : showTimeYMD1())
    case 'photo':
    case 'file':
      return photosOnServer(value)
    default:
      return value
  }
}
