import { shallowRef, watch } from 'vue'
import { queryWaterFee, type WaterFee } from '@/api/salary'
import { atMost } from '@/common/atMost'
import { selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { isSet, text } from '@/common/stored'
import { isTask } from '@/common/tasks'
import { isOk } from '@/http/mis'
import { alert, withLoading } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import type { NoticeRow } from './noticeValues'

export interface ShownNotice {
  row: NoticeRow
  fee: WaterFee
  /** The fee is the server's; else it is the phone's estimate. */
  onLine: boolean
}

/** The customer waits at the door: after so many ms the phone's own estimate has to do. */
const LONGEST_WAIT = 10_000

async function serverFee({ clientId, copyId }: NoticeRow): Promise<WaterFee | undefined> {
  if (networkType() === 'none') return undefined
  try {
    const reply = await withLoading('正在查询水费...', () =>
      atMost(LONGEST_WAIT, queryWaterFee(clientId, copyId)),
    )
    return reply && isOk(reply) ? reply.data?.[0] : undefined
  } catch {
    return undefined
  }
}

/** The fee notice of a page: `printFun` brings it up, `FeeNotice` shows it. */
export function useFeeNotice() {
  const shown = shallowRef<ShownNotice>()

  /** Settles when the notice is on the screen, or can't be. */
  async function printFun(task: NoticeRow): Promise<void> {
    const { sql, values } = isTask('tb_task', task)
    // If a new period's task has taken its place meanwhile, the notice tells the reading that was saved.
    const [row = task] = await selectSql<NoticeRow>(
      `select * from tb_task where clientId = ? and ${sql}`,
      'smartphone',
      [task.clientId, ...values],
    )
    const fee = await serverFee(row)
    if (!fee) return offShowPrint(row)
    shown.value = { row, fee, onLine: true }
    if (!isSet(fee.thisFee)) return
    const keep = `update tb_task set thiswaterfee = ? where clientId = ? and ${sql}`
    await updateSql(keep, 'smartphone', [String(fee.thisFee), task.clientId, ...values])
  }

  function offShowPrint(row: NoticeRow): void {
    // The meters of one customer are billed together, which only the server can do.
    if (text(row.yhdb) === '1') {
      void alert({ title: '提示', content: '一户多表用户,先上传,电脑端计费后进行打印' })
      return
    }
    const fee = { thisFee: `${text(row.thiswaterfee)}(离线)`, thisTo: text(row.byyl) }
    shown.value = { row, fee, onLine: false }
  }

  /** Settles when the reader has put the notice away. */
  async function showNotice(row: NoticeRow): Promise<void> {
    await printFun(row)
    if (shown.value)
      await new Promise<void>((resolve) => watch(shown, () => resolve(), { once: true }))
  }

  return { shown, printFun, showNotice }
}

export type PageNotice = ReturnType<typeof useFeeNotice>
