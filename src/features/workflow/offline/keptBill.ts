import type { BillKey, BillStep, Decision } from '@/api/bills'
import { atMost } from '@/common/atMost'
import { Problem, problemText } from '@/common/problemText'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { doubtsOf, isStillHere, leftBehind, type Sent } from '@/engines/outbox'
import { RequestFailed } from '@/http/failure'
import { alert, confirm } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { isStillWith } from '@/store/user'
import { noteOverruled, wordsOn } from '../decisions/deal'
import { takeOffLists } from '../decisions/justSent'
import { EARLIER_COUNTS } from '../decisions/mayGoOut'
import { handOver } from '../handOver'
import { membersOf } from './householdRows'
import { unsentHousehold } from './billRows'
import { renewBill, renewed } from './mirror'
import { decisions, isSaved, sendDecision } from './billOutboxes'

const ownRow = (billno: string) => ({
  sql: 'billno = ? and userno = ?',
  values: [billno, storedText('userno')],
})

type Row = { rowid: number } & Pick<
  TableRow<'tb_sys_data'>,
  'title' | 'workno' | 'cardno' | 'stepname' | 'finished' | 'refusal' | 'answers'
>

async function rowOf(billno: string): Promise<Row | undefined> {
  const { sql, values } = ownRow(billno)
  const columns = 'rowid, title, workno, cardno, stepname, finished, refusal, answers'
  const wanted = `select ${columns} from tb_sys_data where ${sql}`
  return (await selectSql<Row>(wanted, 'smartphone', values))[0]
}

/** The pages of a bill find its whole row in storage, as long as it is what the list shows: open, decided, or either. */
export async function handOverRow(billno: unknown, finished: 0 | 1 | null = 0): Promise<boolean> {
  const { sql, values } = ownRow(text(billno))
  const wanted = `select * from tb_sys_data where ${sql} and finished is coalesce(?, finished)`
  const [row] = await selectSql<TableRow<'tb_sys_data'>>(wanted, 'smartphone', [
    ...values,
    finished,
  ])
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

export async function keptDecision(billno: string): Promise<KeptDecision | undefined> {
  const row = await rowOf(billno)
  if (!row?.answers || !(row.refusal || flag(row.finished))) return undefined
  return { reason: text(row.refusal), answers: membersOf(row.answers) }
}

/** Takes a bill off the phone that a decision has moved on. Whoever waits for another one hears that it didn't count. */
export async function forgetBill(billno: string): Promise<void> {
  if (flag((await rowOf(billno))?.finished)) noteOverruled(billno)
  const { sql, values } = ownRow(billno)
  await together([
    { sql: `delete from tb_sys_data where ${sql}`, values },
    { sql: `delete from pht_record_billno where ${sql} and cardno = '0'`, values },
  ])
}

/** So long a user waits for the engine before he goes on. What he did is safe. */
const PATIENCE = 10_000

/**
 * The engine has a decision. If the bill is the user's at its next step, too, it comes back by itself: before he sees
 * his list again where that is sure.
 */
async function follow(billno: string, marks: Row | undefined, stays: boolean): Promise<void> {
  if (!marks) return
  const renewing = renewBill(billno, marks).catch(console.debug)
  if (stays) await atMost(PATIENCE, renewing)
}

/** The same for a decision that didn't wait on the phone. */
export async function moveOn(billno: string, stays: boolean): Promise<void> {
  const row = await rowOf(billno)
  const { sql, values } = ownRow(billno)
  if (stays)
    await together([{ sql: `update tb_sys_data set paramdata = null where ${sql}`, values }])
  else await forgetBill(billno)
  await follow(billno, row, stays)
}

interface Decided extends BillKey {
  title: string
  step: Pick<BillStep, 'stepname'>
}

const UNCLEAR = '上次上传结果不明，服务器可能已经收到。仍要改为现在填写的内容吗？'

/** Corrects a decision that waits. `sent`: the engine's answer was quicker. */
async function correct(billno: string, decided: { uparams: string; answers: string }) {
  const row = await rowOf(billno)
  if (!row || !flag(row.finished)) return 'none'
  const waiting = { rowid: row.rowid, name: row.title }
  const change = { ...decided, refusal: null }
  let outcome = await atMost(PATIENCE, decisions.takeBack(waiting, change))
  if (!outcome) throw new Problem('正在上传，请稍后再修改')
  if (outcome === 'unclear') {
    if (!(await confirm({ title: '提示', content: UNCLEAR }))) throw new Problem('未作修改')
    outcome = await decisions.takeBack(waiting, change, { sure: true })
    // The engine may have the earlier one all the same: it will be asked.
    if (outcome === 'done') doubtsOf('tb_sys_data').raise([waiting])
  }
  return outcome
}

/**
 * Writes the decision into its bill's row. Which is made for a bill that came straight from the engine. Gives the words
 * for the user if the step is over by now.
 */
async function keep(
  { billno, processid, title, step }: Decided,
  decision: object,
  answers: object,
): Promise<string> {
  const decided = { uparams: JSON.stringify(decision), answers: JSON.stringify(answers) }
  const maker = storedText('userno')
  const outcome = await correct(billno, decided)
  if (outcome === 'done') return ''
  const open = await rowOf(billno)
  // It goes out in nobody else's name. Its maker finds it in his form again.
  if (!isStillWith(maker)) throw new RequestFailed({ statusCode: 401 })
  if (outcome === 'sent' && open?.stepname !== step.stepname)
    return wordsOn(billno) || EARLIER_COUNTS
  // What went out before was another decision.
  if (open) doubtsOf('tb_sys_data').settle([{ rowid: open.rowid, name: open.title }])
  const { sql, values } = ownRow(billno)
  const key = [billno, storedText('userno'), processid, title, step.stepname]
  const steps = JSON.stringify([step])
  await together([
    {
      sql: `insert into tb_sys_data (billno, userno, processid, title, stepname, paramdata)
        select ?, ?, ?, ?, ?, ? where not exists (select 1 from tb_sys_data where ${sql})`,
      values: [...key, steps, ...values],
    },
    {
      // The bill may have come back at another step since the form was opened, or lack its contents.
      sql: `update tb_sys_data set uparams = ?, answers = ?, refusal = null, finished = 1, isupload = 0,
        paramdata = iif(stepname = ?, coalesce(paramdata, ?), ?), stepname = ? where ${sql}`,
      values: [
        ...[decided.uparams, decided.answers, step.stepname, steps, steps, step.stepname],
        ...values,
      ],
    },
  ])
  return ''
}

/** What the user is told of work that waits on the phone. */
export const KEPT = '本地缓存成功'

/** What is refused of a bill's photos and households holds it up for good, unless its user hears of it. */
async function tellHeldUp(billno: string): Promise<void> {
  const { sql, values } = ownRow(billno)
  const refused = `select rowid, hostusername name, refusal reason from tb_data_list
      where ${sql} and ${unsentHousehold} and refusal is not null
    union all select rowid, '照片', refusal from pht_record_billno
      where ${sql} and isupload is not '1' and refusal is not null`
  const bound = [...values, ...values]
  const left = await selectSql<Sent['left'][number]>(refused, 'smartphone', bound)
  if (!left.length) return
  const content = `${leftBehind([{ left, stop: false, message: '' }])}。请在“未上传”中修改或放弃`
  void alert({ title: '照片或施工数据未上传，单据待其上传后提交', content })
}

/** Gives the words for the user where it didn't go through; rejects where the bill is open again. */
async function sendKept(billno: string, stays: boolean): Promise<string> {
  // What never left the phone needs no question when it is corrected.
  if (networkType() === 'none') return KEPT
  const before = await rowOf(billno)
  const { taken, left } = await sendDecision(billno)
  const row = taken ? undefined : await rowOf(billno)
  if (flag(row?.finished)) {
    await tellHeldUp(billno)
    return KEPT
  }
  if (row) throw new Problem(text(row.refusal))
  await follow(billno, before, stays)
  return left[0]?.reason ?? wordsOn(billno)
}

/** Its user has gone on, has perhaps put the phone away, and may even have left it to a colleague. */
async function tellLater(title: string, sending: Promise<string>): Promise<void> {
  const maker = storedText('userno')
  const told = await sending.catch((error: unknown) => problemText(error))
  const isNews = told !== '' && told !== KEPT
  if (isNews && isStillHere(maker)) void alert({ title, content: told })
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
  const stays = isSaved(decision)
  const over = await keep(bill, decision, answers)
  if (over) return over
  const sending = sendKept(bill.billno, stays)
  const told = await atMost(PATIENCE, sending)
  if (!stays) takeOffLists(bill.billno)
  if (told !== undefined) return told
  void tellLater(bill.title, sending).finally(() => renewed.value++)
  return '已保存，联网后上传'
}
