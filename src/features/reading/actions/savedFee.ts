import { queryfee } from '@/api/fees'
import type { WaterFee } from '@/api/salary'
import { flag, text } from '@/common/stored'
import { isOk } from '@/http/mis'
import { alert, toast, withLoading } from '@/platform/dialogs'
import type { TaskRow } from '../row'
import type { ReadingSession } from '../session'
import { readRow } from '../phone/storedRows'

// What the server asks for a reading that was saved.

/** Nothing when there's no reading or no answer; the reader has been told why. */
export async function savedFee(
  { table, state: { item } }: ReadingSession,
  option?: '0',
): Promise<{ row: TaskRow; fee: WaterFee } | undefined> {
  const row = item && (await readRow(table, item))
  if (!row || !flag(row.finished)) {
    toast('请先保存抄表数据')
    return undefined
  }
  const { clientId, copyId, thisTO: thisTo } = row
  const reading = { clientId, copyId, thisTo, option }
  try {
    const reply = await withLoading('费用加载中...', () => queryfee(reading))
    if (isOk(reply)) return { row, fee: reply.data ?? {} }
    toast(text(reply.msg))
  } catch (error) {
    toast((error as Error).message, { icon: 'fail' })
  }
  return undefined
}

export async function showCost(session: ReadingSession): Promise<void> {
  const { fee } = (await savedFee(session)) ?? {}
  if (!fee) return
  const content = `本期水量：${text(fee.thisTo)}\n本期水费：${text(fee.thisFee)}`
  await alert({ title: '费用信息', content, confirmText: '关闭' })
}

/** Opens the fee notice as it will be printed. */
export async function usrtPrint(session: ReadingSession): Promise<void> {
  const { row, fee } = (await savedFee(session, '0')) ?? {}
  if (!row) return
  const { screen } = session.services
  await screen.here()
  await screen.open('/pages/data/print/userPrintDetail', {
    userData: JSON.stringify(row),
    costsList: JSON.stringify(fee),
  })
}
