import type { Decision } from '@/api/bills'
import { atMost } from '@/common/atMost'
import { Problem, problemText } from '@/common/problemText'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { canHear, doubtsOf, leftBehind, type Sent } from '@/engines/outbox'
import { RequestFailed } from '@/http/failure'
import { alert, confirm } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { isStillWith, sendsByItself } from '@/store/user'
import { wordsOn } from '../decisions/deal'
import { takeOffLists } from '../decisions/justSent'
import { EARLIER_COUNTS } from '../decisions/mayGoOut'
import { areOthers } from '../decisions/standing'
import { decisions, isSaved, sendDecision } from './billOutboxes'
import { ours, unsentHousehold } from './billRows'
import {
  bringNextStep,
  keepDecision,
  PATIENCE,
  rowOf,
  type Decided,
  type DecidedBill,
} from './keptBill'
import { renewBill, renewed } from './mirror'

// What a form decides where the phone keeps bills. It is safe in its bill's row before it goes out, and waits there.

const UNCLEAR = '上次上传结果不明，服务器可能已经收到。仍要改为现在填写的内容吗？'

/** Corrects a decision that waits. `sent`: the engine's answer was quicker. */
async function correct(billno: string, decided: Decided) {
  const row = await rowOf(billno)
  if (!row || !flag(row.finished)) return 'none'
  const waiting = { rowid: row.rowid, name: row.title }
  const change = { ...decided, refusal: null }
  let outcome = await atMost(PATIENCE, decisions.takeBack(waiting, change))
  if (!outcome) throw new Problem('正在上传，请稍后再修改')
  if (outcome === 'unclear') {
    if (!(await confirm({ title: '提示', content: UNCLEAR }))) throw new Problem('未作修改')
    outcome = await decisions.takeBack(waiting, change, { sure: true })
    // The engine may still have the earlier one: it is asked before this one goes out.
    if (outcome === 'done') doubtsOf('tb_sys_data').raise([waiting])
  }
  return outcome
}

/** Writes the decision into its bill's row. Gives the words for the user if the step is over by now. */
async function keep(bill: DecidedBill, decided: Decided): Promise<string> {
  const { billno, step } = bill
  const maker = storedText('userno')
  const outcome = await correct(billno, decided)
  if (outcome === 'done') return ''
  const open = await rowOf(billno)
  // Somebody else has signed in: the decision isn't kept in his name. Its maker finds it in his form's draft.
  if (!isStillWith(maker)) throw new RequestFailed({ statusCode: 401 })
  if (outcome === 'sent' && open?.stepname !== step.stepname)
    return wordsOn(billno) || EARLIER_COUNTS
  // What went out before was another decision.
  if (open) doubtsOf('tb_sys_data').settle([{ rowid: open.rowid, name: open.title }])
  await keepDecision(bill, decided)
  return ''
}

/** What the user is told of work that waits on the phone. */
export const KEPT = '本地缓存成功'

/** Tells the user which refused photos and households hold his decision up: it can't go out before they have. */
async function tellHeldUp(billno: string): Promise<void> {
  const refused = `select rowid, hostusername name, refusal reason from tb_data_list
      where ${ours} and ${unsentHousehold} and refusal is not null
    union all select rowid, '照片', refusal from pht_record_billno
      where ${ours} and isupload is not '1' and refusal is not null`
  const own = [billno, storedText('userno')]
  const left = await selectSql<Sent['left'][number]>(refused, 'smartphone', [...own, ...own])
  if (!left.length) return
  const content = `${leftBehind([{ left, stop: false, message: '' }])}。请在“未上传”中修改或放弃`
  void alert({ title: '照片或施工数据未上传，单据待其上传后提交', content })
}

/** Without a network, or a login, a decision isn't even tried: what never left the phone can be corrected at once. */
export const reachesNobody = () => networkType() === 'none' || !sendsByItself()

/** Gives the words for the user where it didn't go through; rejects where the bill is open again. */
async function sendKept(billno: string, { stays = false, isFormer = false } = {}): Promise<string> {
  if (reachesNobody()) return KEPT
  const maker = storedText('userno')
  const before = await rowOf(billno)
  const { taken } = await sendDecision(billno)
  // The next step isn't brought to a colleague: with one bill on the phone his own would pass for downloaded.
  if (!isStillWith(maker)) return KEPT
  const row = taken ? undefined : await rowOf(billno)
  if (flag(row?.finished)) {
    if (!isFormer) await tellHeldUp(billno)
    return KEPT
  }
  if (row?.refusal) throw new Problem(row.refusal)
  await bringNextStep(billno, before, stays)
  return wordsOn(billno)
}

/** Tells what became of the decision once the user has gone on, but not a colleague who has the phone by then. */
async function tellLater(title: string, sending: Promise<string>): Promise<void> {
  const maker = storedText('userno')
  const told = await sending.catch((error: unknown) => problemText(error))
  const isNews = told !== '' && told !== KEPT
  if (isNews && canHear(maker)) void alert({ title, content: told })
}

/**
 * A bill's row has room for one decision and its photos: what waits there from an earlier step goes out before the next
 * step's form opens. Gives that step while it can't; what was refused there is void.
 */
export async function sendFormer({ billno, step }: DecidedBill): Promise<string | undefined> {
  const former = async () => {
    const row = await rowOf(billno)
    return row && areOthers(text(row.stepname), [step]) ? row : undefined
  }
  const waiting = await former()
  if (flag(waiting?.finished)) {
    const sending = sendKept(billno, { isFormer: true })
    void tellLater(`${waiting!.title} ${waiting!.stepname}`, sending)
    await atMost(PATIENCE, sending).catch(console.debug)
  }
  const left = await former()
  if (flag(left?.finished)) return text(left!.stepname)
  if (left?.refusal) await renewBill(billno).catch(console.debug)
}

/**
 * Keeps what a form has decided and sends it with all that it needs. Gives the words for the user where it didn't go
 * through but nothing is left to do for him; rejects where the bill is open again.
 */
export async function keepAndSend(
  bill: DecidedBill,
  decision: Decision,
  answers: object,
): Promise<string> {
  const stays = isSaved(decision)
  const { processid } = bill
  const decided = { processid, uparams: JSON.stringify(decision), answers: JSON.stringify(answers) }
  const over = await keep(bill, decided)
  if (over) return over
  const sending = sendKept(bill.billno, { stays })
  const told = await atMost(PATIENCE, sending)
  if (!stays) takeOffLists(bill.billno)
  if (told !== undefined) return told
  void tellLater(bill.title, sending).finally(() => renewed.value++)
  return '已保存，联网后上传'
}
