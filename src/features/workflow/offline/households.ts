import type { HouseholdRecord } from '@/api/households'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { text } from '@/common/stored'

export type KeptHousehold = Partial<TableRow<'tb_data_list'>>

/** How the engine calls what the phone keeps of a household. */
const captions = {
  billno: '单据编号',
  workno: '工作单号',
  cardno: '户号',
  address: '地址',
  hostusername: '业主名称',
  credtype: '业主证件类型',
  credno: '业主证件号码',
  cardname: '户主名称',
  cardcredtype: '户主证件类型',
  cardcredno: '户主证件号码',
  wateraddress: '用水地址',
  telno: '联系电话',
  mobileno: '手机号码',
  clienttype: '用户类型',
  linkmode: '联系方式',
  clientno: '客户编号',
  meterno: '表身号',
  caliber: '口径',
  factory: '厂家',
  model: '型号',
  metertype: '类型',
  newdegree: '新表起度',
  checkremark: '验收备注',
  checkresult: '验收结果',
} as const satisfies Partial<Record<keyof KeptHousehold, string>>

const columns = Object.entries(captions) as [keyof typeof captions, string][]

/** The members of a text that holds a record; none when it doesn't. */
export function membersOf(json: unknown): Record<string, string | number | undefined> {
  try {
    return Object(JSON.parse(text(json)))
  } catch {
    return {}
  }
}

/** A household as a row of the phone. Its columns lack some members, so the whole record is kept, too. */
export const householdRow = (record: HouseholdRecord): KeptHousehold => ({
  ...Object.fromEntries(columns.map(([column, caption]) => [column, record[caption] ?? null])),
  paramdata: JSON.stringify(record),
})

/** The same row as the engine would list it. */
export const householdRecord = (row: KeptHousehold): HouseholdRecord => ({
  ...membersOf(row.paramdata),
  ...Object.fromEntries(columns.map(([column, caption]) => [caption, row[column] ?? null])),
})
