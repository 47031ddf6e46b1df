import { text } from '@/common/stored'
import type { ReadingSession } from '../../session'
import { isColleagues } from '../../session/colleagues'

/** Changes the memo on the phone alone, whether the customer is read or not. It goes out with his reading. */
export function openMeminfo(session: ReadingSession): void {
  const row = session.state.item
  if (!row || isColleagues(session, row)) return
  const { screen } = session.services
  screen.fill({
    title: '修改本期备注',
    inputs: [
      { label: '抄表备注:', placeholder: '请输入抄表备注', long: true, value: text(row.memoInfo) },
    ],
    async send([memoInfo]) {
      await session.store(row, { memoInfo })
      if (session.state.item?.rowid === row.rowid) session.entry.typeMemo(memoInfo)
      screen.toast({ text: '备注修改成功', success: true })
      return true
    },
  })
}
