import { openMap } from '@/common/openMap'
import { NO_METER_PLACE, pointOf } from '@/common/position'
import { text } from '@/common/stored'
import { toast } from '@/platform/dialogs'
import { bd09ToGcj02 } from '@/platform/datum'

/** Opens the phone's map where a meter is. The first known of these BD-09 points counts. */
export async function showMeter(name: string, ...points: unknown[]): Promise<void> {
  // A server may join several points by "-".
  const [point] = points.flatMap((each) => pointOf(text(each).split('-')[0]) ?? [])
  if (!point) return toast(NO_METER_PLACE)
  await openMap({ ...bd09ToGcj02(point), name })
}
