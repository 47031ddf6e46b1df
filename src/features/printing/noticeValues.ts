import type { WaterFee } from '@/api/salary'
import { fen, inYuan } from '@/common/money'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { flag, text } from '@/common/stored'
import { showTime } from '@/common/util'
import type { SqlValue } from '@/platform/database'
import { storedText } from '@/platform/storage'

/** A customer's row, as far as a notice tells it. */
export type NoticeRow = Partial<Record<keyof TableRow<'tb_task'>, SqlValue>>

export type NoticeValues = ReturnType<typeof noticeValues>

/** From the 26th on, a notice is that of the next month. */
function noticeMonth(now: Date): string {
  const month = new Date(now.getFullYear(), now.getMonth() + (now.getDate() > 25 ? 1 : 0))
  return `${month.getFullYear()}年${month.getMonth() + 1}月`
}

/** Everything that a notice can tell, as texts. */
export function noticeValues(row: NoticeRow, fee: WaterFee = {}, now = new Date()) {
  return {
    clientId: text(row.clientId),
    clientName: text(row.clientName),
    address: text(row.address),
    meterNo: text(row.meterNo),
    waterState: text(row.waterState),
    preTo: text(row.preTo),
    thisTO: text(row.thisTO),
    byyl: text(row.byyl),
    waterPrice: text(row.waterPrice),
    thiswaterfee: text(row.thiswaterfee),
    arrearsMoney: text(row.arrearsMoney),
    /** The debt and the estimate for this reading. One that was taken back leaves its estimate in the row. */
    owed: inYuan(fen(row.arrearsMoney) + (flag(row.finished) ? fen(row.sfje) : 0)),
    preCopyDate: text(row.preCopyDate),
    thisCopyDate: text(row.thisCopyDate),

    historyFee: text(fee.historyFee),
    totalAmount: text(fee.totalAmount),

    noticeMonth: noticeMonth(now),
    numberLabel: now.getMonth() === 11 ? '客户编号：' : '用户编号:',
    printDate: showTime(now),
    username: storedText('username'),
    userPhone: storedText('userPhone'),
    userno: storedText('userno'),
  }
}
