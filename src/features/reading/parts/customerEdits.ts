import { NOT_A_MOBILE } from '@/common/util/texts'
import type { ReadingColumn } from '../row'
import type { ColumnValues } from '../rules/savedColumns'

/** A field of the customer's record that a reader may change. */
export interface FieldEdit {
  /** The office's name of the field. */
  fieldName: string
  /** Gives the old value and takes the new one. Without it the phone doesn't keep the field. */
  column?: ReadingColumn
  /** The phone keeps its old value. */
  serverOnly?: boolean
  /** What the phone keeps of the new value, where that isn't the value itself. */
  stores?(value: string): ColumnValues
  /** What the office is told, where that is more than the value. */
  says?(value: string): string
  /** The office isn't told the old value: it stays empty, or isn't sent at all. */
  old?: 'empty' | 'absent'
  /** Why a value can't be right, nothing when it can. */
  refuses?(value: string): string | undefined
  /** Stands for a company number that isn't known. */
  unknownCompany?: '100'
  /** Sent in the place of the company number: whether the blue plate at the house follows the change. */
  plateFollows?: boolean
  done?: string
}

const phoneNumber = (value: string) => (/^1\d{10}$/.test(value) ? undefined : NOT_A_MOBILE)
const filledIn = (words: string) => (value: string) => (value ? undefined : words)

/** The edits that several screens offer. */
export const edits = {
  clientName: { fieldName: '户名', column: 'clientName' },
  mobileNumber: {
    fieldName: '手机号码',
    column: 'mobileNo',
    refuses: phoneNumber,
    unknownCompany: '100',
  },
  contactPhone: {
    fieldName: '联系电话',
    column: 'mobileNo',
    refuses: (value) => (value.length > 11 ? '联系电话不能超过11位' : undefined),
    unknownCompany: '100',
  },
  smsPhone: { fieldName: '短信号码', column: 'linkPhone' },
  place: {
    fieldName: '水表位置',
    column: 'sbwz',
    refuses: filledIn('位置不能为空，请填写位置信息'),
    unknownCompany: '100',
  },
  address: {
    fieldName: '地址',
    column: 'address',
    refuses: filledIn('地址不能为空，请填写用户地址信息'),
  },
  meterSlot: { fieldName: '表位', column: 'sbwz', serverOnly: true, unknownCompany: '100' },
  point: { fieldName: 'gpspoint', column: 'gpspoint', old: 'empty', unknownCompany: '100' },
  basePrice: { fieldName: '强制基价' },
  wellPosition: { fieldName: '井位', column: 'sbwz', serverOnly: true, unknownCompany: '100' },
} satisfies Record<string, FieldEdit>

export type EditName = keyof typeof edits
