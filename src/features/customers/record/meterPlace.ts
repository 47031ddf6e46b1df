import type { ClientInfo } from '@/api/customers'
import { openMap } from '@/common/openMap'
import { pointOf } from '@/common/position'
import { text } from '@/common/stored'
import { toast } from '@/platform/dialogs'

export const hasPlace = ({ gpspoint }: ClientInfo) => pointOf(gpspoint) !== undefined

/** Opens the phone's map where the meter is. The server's points go to it as they are. */
export async function showMeterPlace({ gpspoint, clientName }: ClientInfo): Promise<void> {
  const point = pointOf(gpspoint)
  if (!point) return toast('该用户未查询到GPS，请确认！', { duration: 1000 })
  await openMap({ ...point, name: text(clientName) })
}
