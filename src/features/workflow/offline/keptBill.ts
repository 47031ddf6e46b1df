import type { BillKey, BillStep } from '@/api/bills'
import { atMost } from '@/common/atMost'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { storedText } from '@/platform/storage'
import { noteOverruled } from '../decisions/deal'
import { handOver } from '../handOver'
import { ours } from './billRows'
import { membersOf } from './householdRows'
import { renewBill } from './mirror'

// The row in which the phone keeps a bill for its user, and what he has decided about it.

type Row = { rowid: number } & Pick<
  TableRow<'tb_sys_data'>,
  'title' | 'workno' | 'cardno' | 'stepname' | 'finished' | 'refusal' | 'answers'
>

export async function rowOf(
  billno: string,
  userno = storedText('userno'),
): Promise<Row | undefined> {
  const columns = 'rowid, title, workno, cardno, stepname, finished, refusal, answers'
  const wanted = `select ${columns} from tb_sys_data where ${ours}`
  return (await selectSql<Row>(wanted, 'smartphone', [billno, userno]))[0]
}

/** The pages of a bill find its whole row in storage, as long as it is what the list shows: open, decided, or either. */
export async function handOverRow(billno: unknown, finished: 0 | 1 | null = 0): Promise<boolean> {
  const wanted = `select * from tb_sys_data where ${ours} and finished is coalesce(?, finished)`
  const values = [text(billno), storedText('userno'), finished]
  const [row] = await selectSql<TableRow<'tb_sys_data'>>(wanted, 'smartphone', values)
  if (!row) return false
  const opened = { billDate: row, billRow: row, billDateCopy: row }
  handOver({ numdata: 2, billDateda: text(row.paramdata), ...opened })
  return true
}

/** A decision that the engine hasn't got: refused, or still on its way there. */
export interface KeptDecision {
  /** In the engine's words; empty for one that waits. */
  reason: string
  /** What the form held. */
  answers: object
}

export async function keptDecision(
  billno: string,
  stepname: string,
): Promise<KeptDecision | undefined> {
  const row = await rowOf(billno)
  if (row?.stepname !== stepname || !(row.refusal || flag(row.finished))) return undefined
  return { reason: text(row.refusal), answers: membersOf(row.answers) }
}

/** What a form decides about. */
export interface DecidedBill extends BillKey {
  title: string
  step: Pick<BillStep, 'stepname'>
}

/** A decision, what its form held, and the number of its step, as the row has them. */
export type Decided = Record<'uparams' | 'answers' | 'processid', string>

/** Lets a decision wait in its bill's row, which is made for a bill that came straight from the engine. */
export async function keepDecision(
  { billno, title, step }: DecidedBill,
  { uparams, answers, processid }: Decided,
): Promise<void> {
  const own = [billno, storedText('userno')]
  const { stepname } = step
  const steps = JSON.stringify([step])
  await together([
    {
      sql: `insert into tb_sys_data (billno, userno, title, stepname, paramdata)
        select ?, ?, ?, ?, ? where not exists (select 1 from tb_sys_data where ${ours})`,
      values: [...own, title, stepname, steps, ...own],
    },
    {
      // The bill may have come back at another step since the form was opened, or lack its contents.
      sql: `update tb_sys_data set uparams = ?, answers = ?, refusal = null, finished = 1, isupload = 0,
        paramdata = iif(stepname = ?, coalesce(paramdata, ?), ?), stepname = ?,
        processid = ? where ${ours}`,
      values: [uparams, answers, stepname, steps, steps, stepname, processid, ...own],
    },
  ])
}

/** Takes a bill off the phone that a decision has moved on. One that still waits there is told not to count. */
export async function forgetBill(billno: string): Promise<void> {
  if (flag((await rowOf(billno))?.finished)) noteOverruled(billno)
  const values = [billno, storedText('userno')]
  await together([
    { sql: `delete from tb_sys_data where ${ours}`, values },
    { sql: `delete from pht_record_billno where ${ours} and cardno = '0'`, values },
  ])
}

/** After so many ms without an answer the user goes on: what he did is safe on the phone. */
export const PATIENCE = 10_000

/**
 * After a decision: the bill may be the user's at its next step, too, and then comes back onto the phone. Where it
 * surely `stays` his, he sees his list only once it is there.
 */
export async function bringNextStep(
  billno: string,
  row: Row | undefined,
  stays: boolean,
): Promise<void> {
  if (!row) return
  const renewing = renewBill(billno, row).catch(console.debug)
  if (stays) await atMost(PATIENCE, renewing)
}

/**
 * The phone's copy follows a decision that didn't wait in it. `before`: the step that it showed when that went out. A list
 * may have brought the next one since, and the user may have decided about that, too.
 */
export async function moveOn(billno: string, stays: boolean, before: string): Promise<void> {
  const row = await rowOf(billno)
  if (row && row.stepname !== before) return
  const values = [billno, storedText('userno')]
  if (stays)
    await together([{ sql: `update tb_sys_data set paramdata = null where ${ours}`, values }])
  else await forgetBill(billno)
  await bringNextStep(billno, row, stays)
}
