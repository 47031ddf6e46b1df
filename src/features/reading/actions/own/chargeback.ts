import { backAssign } from '@/api/copy'
import { deleteSql } from '@/common/sqllite_utils/sqlutil'
import { flag, isSet } from '@/common/stored'
import { customerOf, submitChange } from '../changeCustomer'
import type { ReadingSession } from '../../session'
import { tellIfColleagues } from '../../session/colleagues'

/** Gives a review back to the office, which hands it to somebody else. */
export async function chargeback(session: ReadingSession): Promise<void> {
  const row = customerOf(session)
  const { screen } = session.services
  if (!row || tellIfColleagues(session, row)) return
  const { rowid, clientId, extendId, finished, isupload } = row
  if (!isSet(extendId)) return screen.toast({ text: '该任务缺少编号，不能退单' })
  // The reading would go with the task.
  const losesReading = flag(finished) && !flag(isupload)
  if (losesReading && !(await screen.confirm('该户复核数据尚未上传，退单后将被删除。是否退单？')))
    return
  const loading = screen.loading('正在退单...')
  const sent = submitChange(session, row, backAssign, extendId, { done: '退单成功' })
  if (!(await sent.finally(() => loading.close()))) return
  const sameTask = 'rowid = ? and clientId = ? and extendId = ?'
  const key = [rowid, clientId, extendId] as [number, string, string]
  const { rowsAffected } = await deleteSql(session.table, sameTask, 'smartphone', key)
  // The second of two taps finds nothing left to leave, and who has gone on reads another customer.
  if (rowsAffected && session.state.item?.rowid === rowid) screen.leave()
}
