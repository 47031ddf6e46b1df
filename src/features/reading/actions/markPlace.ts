import { lastPoint, NO_POSITION, rememberPoint } from '@/common/position'
import { text } from '@/common/stored'
import { changeField, editOf } from './changeCustomer'
import type { ReadingSession } from '../session'
import { tellIfColleagues } from '../session/colleagues'

/** Where the reader stands; nothing without a fix. */
async function placeHere({ services: { screen, position } }: ReadingSession): Promise<string> {
  const loading = screen.loading('正在获取定位...')
  return position.freshPoint(5_000).finally(() => loading.close())
}

/** Lets the reader mark on a map where the meter is. Nobody knows yet: then he most likely stands before it. */
export async function markPlace(session: ReadingSession, { isNew = false } = {}): Promise<void> {
  const { screen } = session.services
  const { item } = session.state
  if (!item || tellIfColleagues(session, item)) return
  const here = isNew && (await placeHere(session))
  const start = here || text(item.gpspoint) || lastPoint()
  const point = await screen.pickPoint(start)
  if (!point) return screen.toast({ text: NO_POSITION })
  rememberPoint(point)
  await changeField(session, editOf(session, 'point'), point)
}
