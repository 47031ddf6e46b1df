import type { BillKey, BillStep, Decision } from '@/api/bills'
import { Problem } from '@/common/problemText'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { storedText } from '@/platform/storage'
import { membersOf } from './households'
import { decisions, sendDecision } from './outboxes'

const ownRow = (billno: string) => ({
  sql: 'billno = ? and userno = ?',
  values: [billno, storedText('userno')],
})

type Row = Pick<TableRow<'tb_sys_data'>, 'finished' | 'refusal' | 'answers'>

async function rowOf(billno: string): Promise<Row | undefined> {
  const { sql, values } = ownRow(billno)
  const wanted = `select finished, refusal, answers from tb_sys_data where ${sql}`
  return (await selectSql<Row>(wanted, 'smartphone', values))[0]
}

/** A decision that the engine didn't take. */
export interface RefusedDecision {
  /** In its words. */
  reason: string
  /** What the form held. */
  answers: object
}

export async function refusedDecision(billno: string): Promise<RefusedDecision | undefined> {
  const row = await rowOf(billno)
  return row?.refusal ? { reason: row.refusal, answers: membersOf(row.answers) } : undefined
}

/** Takes a decision back that couldn't go out, so that its bill can be opened. */
export async function reopenBill(billno: string): Promise<boolean> {
  const { sql, values } = ownRow(billno)
  const wanted = `select rowid, title name from tb_sys_data where ${sql}`
  const [row] = await selectSql<{ rowid: number; name: string }>(wanted, 'smartphone', values)
  return !!row && (await decisions.takeBack(row, { finished: 0 }, { sure: true })) === 'done'
}

/** Takes a bill off the phone that the engine has moved on. */
export async function forgetBill(billno: string): Promise<void> {
  const { sql, values } = ownRow(billno)
  await together([
    { sql: `delete from tb_sys_data where ${sql}`, values },
    { sql: `delete from pht_record_billno where ${sql} and cardno = '0'`, values },
  ])
}

interface Decided extends BillKey {
  title: string
  step: Pick<BillStep, 'stepname'>
}

/** Writes the decision into its bill's row. Which is made for a bill that came straight from the engine. */
async function keep(
  { billno, processid, title, step }: Decided,
  decision: object,
  answers: object,
) {
  const { sql, values } = ownRow(billno)
  const key = [billno, storedText('userno'), processid, title, step.stepname]
  await together([
    {
      sql: `insert into tb_sys_data (billno, userno, processid, title, stepname, paramdata)
        select ?, ?, ?, ?, ?, ? where not exists (select 1 from tb_sys_data where ${sql})`,
      values: [...key, JSON.stringify([step]), ...values],
    },
    {
      sql: `update tb_sys_data set uparams = ?, answers = ?, refusal = null, finished = 1,
        isupload = 0 where ${sql}`,
      values: [JSON.stringify(decision), JSON.stringify(answers), ...values],
    },
  ])
}

/**
 * Keeps what a form has decided and sends it with all that it needs. Gives the words for the user where it didn't go
 * through but nothing is left to do for him; rejects where the bill is open again.
 */
export async function keepAndSend(
  bill: Decided,
  decision: Decision,
  answers: object,
): Promise<string> {
  await keep(bill, decision, answers)
  const { taken, left } = await sendDecision(bill.billno)
  if (taken) return ''
  const row = await rowOf(bill.billno)
  if (flag(row?.finished)) return '本地缓存成功'
  if (row) throw new Problem(text(row.refusal))
  return left[0]?.reason ?? ''
}
