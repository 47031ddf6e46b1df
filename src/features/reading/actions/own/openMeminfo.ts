import { text } from '@/common/stored'
import type { ReadingSession } from '../../session'
import { tellIfColleagues } from '../../session/colleagues'

/** Changes the memo on the phone alone, whether the customer is read or not. It goes out with his reading. */
export function openMeminfo(session: ReadingSession): void {
  const { task } = session
  if (!task || tellIfColleagues(session, task.state.item)) return
  const { item: row } = task.state
  const { screen } = session.services
  screen.fill({
    title: '修改本期备注',
    inputs: [
      {
        label: '抄表备注:',
        placeholder: '请输入抄表备注',
        long: true,
        remark: true,
        value: text(row.memoInfo),
      },
    ],
    async send([memoInfo]) {
      await session.store(row, { memoInfo })
      task.entry.typeMemo(memoInfo)
      // It stays as it was written there, signs and all.
      task.entry.memoIsKept(task.state.memoInfo)
      screen.toast({ text: '备注修改成功', success: true })
      return true
    },
  })
}
