import { updClientInfo } from '@/api/customers'
import { SUBMITTED } from '@/common/agreed'
import { NO_POSITION, pointOf, pointText, rememberPoint } from '@/common/position'
import { complain } from '@/common/problemText'
import { text } from '@/common/stored'
import { Refused } from '@/http/failure'
import { identity } from '@/http/mis'
import { bd09ToWgs84 } from '@/platform/datum'
import { toast, withLoading } from '@/platform/dialogs'
import { readRow, writeColumns } from '../../phone/storedRows'
import { taskQuery, type ReadingQuery } from '../../row'
import type { ReadingSession } from '../../session'
import { tellIfColleagues } from '../../session/colleagues'

/** Opens the map on which the reader marks the meter, beginning where he stands. */
export async function showMap(session: ReadingSession): Promise<void> {
  const { item } = session.state
  if (!item || tellIfColleagues(session, item)) return
  const { screen, position } = session.services
  const loading = screen.loading('正在获取定位...')
  const gpspoint = await position.freshPoint(10_000).finally(() => loading.close())
  if (!gpspoint) return screen.toast({ text: NO_POSITION })
  await screen.here()
  await screen.open('/pages/data/dcopy/Fvmapinteraction', { ...taskQuery(item), gpspoint })
}

/** Tells the office where the meter of a task is. True when it agreed, and the phone knows it too. */
export async function setBasePoint(task: ReadingQuery, point: string): Promise<boolean> {
  rememberPoint(point)
  const place = pointText(bd09ToWgs84(pointOf(point)!))
  const change = { fieldName: 'gpspoint', oldValue: '', newValue: `${point}-${place}` }
  const sender = identity().ltdNo ? undefined : { ltdNo: '100' }
  try {
    const reply = await withLoading('数据上传中...', () =>
      updClientInfo({ clientId: text(task.clientId), ...change }, sender),
    )
    if (reply.code !== 200) throw new Refused({ data: reply })
    const row = await readRow('tb_task', task)
    if (row) await writeColumns('tb_task', row, { gpspoint: point, basicgpspoint: place })
  } catch (error) {
    complain(error)
    return false
  }
  toast(SUBMITTED, { icon: 'success' })
  return true
}
