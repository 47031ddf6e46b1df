import type { BillRow } from '@/api/billLists'
import type { HouseholdRecord } from '@/api/households'
import type { Change } from '@/common/sqllite_utils/sqlutil'
import { toDoBill } from '@/common/sqllite_utils/workflowRows'
import { text } from '@/common/stored'
import { householdKeys, householdKeySql, householdRow } from './householdRows'

// How the phone's rows follow the engine. What the phone alone has stays until it was sent or given up.

/** In SQL: the phone alone has what was done with the row. Never NULL. */
export const unsentBill = `(finished is 1 or coalesce(uparams, '') <> '')`
export const unsentHousehold = '(finished is 1 and isupload is not 1)'

const captions = Object.entries({
  ...toDoBill,
  flowname: '流程名称',
  starttime: '受理时间',
  billstatus: '单据状态',
  warned: '是否预警',
  lastresult: '上一处理结果',
  billlevel: 'billlevel',
} as const)

/** A bill of the phone as the engine lists it. */
export const listedBill = (row: object): BillRow =>
  Object.fromEntries(captions.map(([column, caption]) => [caption, Object(row)[column]]))

export const ours = 'billno = ? and userno = ?'
const assigned = (row: object) =>
  Object.keys(row)
    .map((column) => `${column} = ?`)
    .join()

/** What the list tells of a bill. At another step it holds something else, which has yet to come. */
export function listing(bill: BillRow, place: number | null, userno: string): Change[] {
  const row = Object.fromEntries(captions.map(([column, caption]) => [column, text(bill[caption])]))
  const key = [row.billno, userno]
  return [
    {
      sql: `insert into tb_sys_data (billno, userno, finished, isupload) select ?, ?, 0, 0
        where not exists (select 1 from tb_sys_data where ${ours})`,
      values: [...key, ...key],
    },
    {
      sql: `update tb_sys_data set ${assigned(row)}, place = coalesce(?, place),
        paramdata = case when processid = ? and stepname = ? then paramdata end
        where ${ours} and not ${unsentBill}`,
      values: [...Object.values(row), place, row.processid, row.stepname, ...key],
    },
    {
      // What was refused goes out again under the number that its step has now.
      sql: `update tb_sys_data set processid = ? where ${ours} and finished is not 1`,
      values: [row.processid, ...key],
    },
  ]
}

export interface Contents {
  steps: object[]
  households: readonly HouseholdRecord[]
  /** Nothing where the engine didn't tell it: what the phone has is better than none. */
  flow?: object[]
}

/**
 * All that a bill holds takes the place of what the phone had, but for work that only the phone has. One that has moved
 * on meanwhile has other contents.
 */
export function contents(
  bill: BillRow,
  userno: string,
  { steps, households, flow }: Contents,
): Change[] {
  const billno = text(bill.单据编号)
  const keys = JSON.stringify(households.flatMap(householdKeys))
  return [
    {
      sql: `update tb_sys_data set paramdata = ?, flow = coalesce(?, flow)
        where ${ours} and processid = ? and stepname = ? and not ${unsentBill}`,
      values: [
        ...[JSON.stringify(steps), flow ? JSON.stringify(flow) : null],
        ...[billno, userno, text(bill.处理编号), text(bill.当前节点)],
      ],
    },
    {
      // Listed again means rejected: what is built then is photographed anew.
      sql: `delete from pht_record_billno where ${ours} and cardno in (select ${householdKeySql()}
        from tb_data_list where ${ours} and finished is 1 and isupload is 1
          and ${householdKeySql()} in (select value from json_each(?)))`,
      values: [billno, userno, billno, userno, keys],
    },
    {
      sql: `delete from tb_data_list where ${ours} and not ${unsentHousehold}
        and (finished is not 1 or ${householdKeySql()} in (select value from json_each(?)))`,
      values: [billno, userno, keys],
    },
    ...households.map((household) => {
      const row = { ...householdRow(household), billno, userno, finished: 0, isupload: 0 }
      const columns = Object.keys(row)
      return {
        sql: `insert into tb_data_list (${columns.join()}) select ${columns.map(() => '?').join()}
          where exists (select 1 from tb_sys_data where ${ours}) and not exists (
            select 1 from tb_data_list where ${ours} and ${householdKeySql()} in (?, ?))`,
        values: [
          ...Object.values(row),
          ...[billno, userno, billno, userno, ...householdKeys(household)],
        ],
      }
    }),
  ]
}

/** Takes a bill off the phone that isn't the user's any more, unless a decision about it waits. */
export const forgotten = (billno: string, userno: string): Change => ({
  sql: `delete from tb_sys_data where ${ours} and finished is not 1`,
  values: [billno, userno],
})

/** Takes households and photos off the phone whose bill has left it, unless they still wait to be sent. */
export const withoutBill = (userno: string): Change[] =>
  [
    `tb_data_list where finished is not 1`,
    // A household that was sent may still be corrected, with its photos.
    `pht_record_billno where isupload is '1' and not exists (select 1 from tb_data_list household
      where household.billno = pht_record_billno.billno
        and household.userno = pht_record_billno.userno)`,
  ].map((rows) => ({
    sql: `delete from ${rows} and userno = ?
        and billno not in (select billno from tb_sys_data where userno = ?)`,
    values: [userno, userno],
  }))

/** Takes a decision back: the bill is open again. Its unsent photos stay, but in no field of the form. */
export const reopenedBill = (billno: string, userno: string): Change[] => [
  {
    sql: `update tb_sys_data set finished = 0, uparams = null, answers = null, refusal = null
      where ${ours}`,
    values: [billno, userno],
  },
  {
    sql: `delete from pht_record_billno where ${ours} and cardno = '0' and isupload is '1'`,
    values: [billno, userno],
  },
  {
    sql: `update pht_record_billno set columncode = null where ${ours} and cardno = '0'`,
    values: [billno, userno],
  },
]
