import { Problem } from '@/common/problemText'
import { together } from '@/common/sqllite_utils/sqlutil'
import { flag } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { aloneWith } from '@/engines/outbox'
import { mayHaveArrived } from '@/http/attempt'
import { RequestFailed } from '@/http/failure'
import { confirm } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { isStillWith } from '@/store/user'
import { undoLast } from '../decisions/deal'
import { ours } from '../offline/billRows'
import { rowOf } from '../offline/keptBill'
import { followMoved } from '../offline/mirror'

const STAYS = '您填写的处理尚未上传，撤回后不再自动上传，是否继续？'

/**
 * Takes the user's last decision about a bill back. What a form has decided may be that very one and still wait here, as
 * its answer was lost: it must not go again, and stands in its form to be corrected.
 */
export async function takeBack(billno: string): Promise<void> {
  const undo = () => followMoved(billno, undoLast(billno))
  const row = thisArea.isShowAgency ? await rowOf(billno) : undefined
  // Without a network nothing leaves the phone: then all stays as it is.
  if (!row || !flag(row.finished) || networkType() === 'none') return undo()
  const maker = storedText('userno')
  if (!(await confirm({ title: '提示', content: STAYS }))) throw new Problem('未撤回')
  const change = (what: string, which: string) => {
    const sql = `update tb_sys_data set ${what} where ${ours} and ${which}`
    return together([{ sql, values: [billno, maker] }])
  }

  await aloneWith('tb_sys_data', [row.rowid], async () => {
    if (!isStillWith(maker)) throw new RequestFailed({ statusCode: 401 })
    // Before the request leaves: the app may be closed while it is on its way.
    await change(`finished = 0, refusal = '已撤回'`, 'finished is 1')
    try {
      await undo()
    } catch (error) {
      if (!mayHaveArrived(error)) await change('finished = 1, refusal = null', `refusal = '已撤回'`)
      throw error
    }
  })
}
