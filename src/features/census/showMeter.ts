import { openMap } from '@/common/openMap'
import { NO_METER_PLACE } from '@/common/position'
import { text } from '@/common/stored'
import { toast } from '@/platform/dialogs'
import { bd09ToGcj02 } from '@/platform/datum'
import { firstPoint } from './surveyPosition'

/** Opens the phone's map where a meter is. The first known of these BD-09 points counts. */
export async function showMeter(name: string, ...points: unknown[]): Promise<void> {
  const [point] = points.flatMap((each) => firstPoint(text(each)) ?? [])
  if (!point) return toast(NO_METER_PLACE)
  await openMap({ ...bd09ToGcj02(point), name })
}
