import { dictionary, findEntry } from '@/common/dictionary'
import { flag, number, text } from '@/common/stored'
import type { ActionName, IconName } from './readingMenu'
import type { ReadingColumn, TaskRow } from '../row'
import type { RowTest } from '../rules/rowTests'

/** What stands on the screen beside the customer's row. */
export interface Seen {
  /** The page was opened for this customer, not led to him by an arrow. */
  opened: boolean
  /** Of the reading that is being typed. */
  usage?: number
  fee?: string
}

/** A line of the customer's record on a reading screen. */
export interface ReadingField {
  label: string
  /** A column, or how its text comes about. */
  shows: ReadingColumn | ((row: TaskRow, seen: Seen) => string)
  /** Money owed or an abnormal state. */
  red?: RowTest
  /** By it the reader knows the customer. */
  strong?: boolean
  /** A tap dials the number. */
  calls?: boolean
  /** An icon beside it does what the menu offers under this name. */
  does?: ActionName
  /** A pencil unless told otherwise. */
  icon?: IconName | ((row: TaskRow) => IconName)
  /** Only for a customer who was read, or still is to be. */
  only?: 'read' | 'unread'
}

/** Fields that share a line stand in one list. */
export type FieldLine = readonly ReadingField[]

/** What stands around the reading line, which itself shows the previous reading, the new one and the usage. */
export interface Layout {
  above: readonly FieldLine[]
  below: readonly FieldLine[]
  /** Behind 展开. */
  folded: readonly FieldLine[]
}

/** The text of a field. What the server left out shows as nothing. */
export const shown = (
  { shows }: ReadingField,
  row: TaskRow,
  seen: Seen = { opened: false },
): string => (typeof shows === 'function' ? shows(row, seen) : text(row[shows]))

const owes: RowTest = (row) => number(row.arrearsMoney) > 0
const abnormal =
  (column: 'waterState' | 'userState'): RowTest =>
  (row) =>
    !text(row[column]).includes('正常')

/** Shows a 0 where there is nothing. */
export const orZero = (field: ReadingField): ReadingField => ({
  ...field,
  shows: (row, seen) => shown(field, row, seen) || '0',
})

/** For a utility that keeps a telephone and a mobile number in one column, joined by a comma. */
const ownerNumber =
  (place: 0 | 1): ReadingField['shows'] =>
  ({ linkPhone }) => {
    const numbers = text(linkPhone).split(',')
    return numbers.length > 1 ? numbers[place] : ''
  }

/** The fields of all screens under the labels that most of them use. */
export const fields = {
  clientId: { label: '户号', shows: 'clientId' },
  copyNo: { label: '序号', shows: 'copyNo' },
  clientName: { label: '户名', shows: 'clientName', strong: true },
  address: { label: '地址', shows: 'address' },
  meterNo: { label: '表身号', shows: 'meterNo' },
  meterNumber: { label: '水表编号', shows: 'meterNumber' },
  sealNo: { label: '铅封号', shows: 'qfh' },
  meterPlace: { label: '水表位置', shows: 'sbwz' },
  copyMeterId: { label: '表位号', shows: 'copyMeterId' },
  caliber: { label: '口径', shows: ({ cliber }) => dictionary.name('caliber', cliber) },
  meterKind: { label: '水表类型', shows: 'xysl' },
  previousUsage: { label: '上期水量', shows: 'lastWaterNum' },
  /** Of several usages an unread customer that the page was opened for shows the third. */
  previousUsageAsOpened: {
    label: '上期水量',
    shows(row, { opened }) {
      const usages = text(row.lastWaterNum)
      return (opened && !flag(row.finished) && usages.split(',')[2]) || usages
    },
  },
  previousDay: { label: '上期抄表日', shows: (row) => text(row.preCopyDate).split(' ')[0] },
  previousMemo: { label: '上期备注', shows: 'preMemoInfo' },
  thisDay: { label: '本期抄表日', shows: 'thisCopyDate' },
  averageUsage: { label: '平均水量', shows: 'avgwaterNum' },
  waterState: {
    label: '用水状态',
    shows: 'waterState',
    red: abnormal('waterState'),
    does: 'showPop',
  },
  previousState: { label: '上期状态', shows: 'gcbeizhu' },
  userState: { label: '用户状态', shows: 'userState', red: abnormal('userState') },
  waterType: { label: '用水类别', shows: 'waterType' },
  unitPrice: { label: '水费单价', shows: 'waterPrice' },
  arrears: { label: '欠费金额', shows: 'arrearsMoney', red: owes },
  arrearsPeriods: { label: '欠费期数', shows: 'arrearsNum' },
  balance: { label: '账户余额', shows: 'balance' },
  mobileNumber: { label: '手机号码', shows: 'mobileNo', calls: true },
  contactPhone: { label: '联系电话', shows: 'linkPhone', calls: true },
  ownerPhone: { label: '业主电话', shows: ownerNumber(0), calls: true },
  ownerMobile: { label: '业主手机', shows: ownerNumber(1), calls: true },
  changedOn: { label: '换表日期', shows: 'ztrq' },
  oldMeterEnd: { label: '拆表底度', shows: 'oldTo' },
  newMeterStart: { label: '新表行至', shows: 'newTO' },
  changedUsage: { label: '换表水量', shows: 'changewater' },
  maximum: { label: '最大读数', shows: 'maxRead' },
  stopFlag: {
    label: '报亭标志',
    shows: ({ stopWaterFlag }) =>
      findEntry(stopWaterFlag, dictionary.kind('tsyy'))?.pav ?? text(stopWaterFlag),
  },
  lowIncome: { label: '低保户数', shows: 'lowIncomeNum' },
  estimatedFee: { label: '预估水费', shows: 'sfje', only: 'read' },
} satisfies Record<string, ReadingField>

export const exchangeField = (
  lines: readonly FieldLine[],
  was: ReadingField,
  now: ReadingField,
): FieldLine[] => lines.map((line) => line.map((field) => (field === was ? now : field)))

/** Leaves out the line that holds the field. */
export const without = (lines: readonly FieldLine[], gone: ReadingField): FieldLine[] =>
  lines.filter((line) => !line.includes(gone))

/** The same lines without the icons that do one of these. */
export const withoutIcons = (lines: readonly FieldLine[], deeds: ActionName[]): FieldLine[] =>
  lines.map((line) =>
    line.map((field) => (deeds.includes(field.does!) ? { ...field, does: undefined } : field)),
  )
