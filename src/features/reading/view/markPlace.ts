import { lastPoint, rememberPoint } from '@/common/position'
import { text } from '@/common/stored'
import { changeField, editOf } from '../customer'
import type { ReadingSession } from '../session'

/** Lets the reader mark on a map where the meter is. */
export async function markPlace(session: ReadingSession): Promise<void> {
  const start = text(session.state.item?.gpspoint) || lastPoint()
  const point = await session.services.screen.pickPoint(start)
  if (!point) return
  rememberPoint(point)
  await changeField(session, editOf(session, 'point'), point)
}
