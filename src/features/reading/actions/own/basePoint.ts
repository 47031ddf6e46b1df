import { updClientInfo } from '@/api/customers'
import { SUBMITTED } from '@/common/agreed'
import { NO_POSITION, pointOf, pointText, rememberPoint } from '@/common/position'
import { complain } from '@/common/problemText'
import { updateSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { Refused } from '@/http/failure'
import { identity } from '@/http/mis'
import { bd09ToWgs84 } from '@/platform/datum'
import { toast, withLoading } from '@/platform/dialogs'
import type { ReadingSession } from '../../session'

/** Opens the map on which the reader marks the meter, beginning where he stands. */
export async function showMap({ state, services }: ReadingSession): Promise<void> {
  const { screen, position } = services
  const loading = screen.loading('正在获取定位...')
  const gpspoint = await position.freshPoint(10_000).finally(() => loading.close())
  if (!gpspoint) return screen.toast({ text: NO_POSITION })
  const clientId = text(state.item?.clientId)
  await screen.here()
  await screen.open('/pages/data/dcopy/Fvmapinteraction', { clientId, gpspoint })
}

/** Tells the office where a customer's meter is. True when it agreed, and the phone knows it too. */
export async function setBasePoint(clientId: string, point: string): Promise<boolean> {
  rememberPoint(point)
  const place = pointText(bd09ToWgs84(pointOf(point)!))
  const change = { clientId, fieldName: 'gpspoint', oldValue: '', newValue: `${point}-${place}` }
  const sender = identity().ltdNo ? undefined : { ltdNo: '100' }
  try {
    const reply = await withLoading('数据上传中...', () => updClientInfo(change, sender))
    if (reply.code !== 200) throw new Refused({ data: reply })
    const sql = 'update tb_task set gpspoint = ?, basicgpspoint = ? where clientId = ?'
    await updateSql(sql, 'smartphone', [point, place, clientId])
  } catch (error) {
    complain(error)
    return false
  }
  toast(SUBMITTED, { icon: 'success' })
  return true
}
