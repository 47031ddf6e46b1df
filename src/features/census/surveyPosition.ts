import { addressAt } from '@/api/geocoder'
import { NO_POSITION, pointText, rememberPoint } from '@/common/position'
import type { Aid } from '@/engines/forms'
import { gcj02ToBd09 } from '@/platform/datum'
import { toast, withLoading } from '@/platform/dialogs'
import { getLocation } from '@/platform/location'

/** A meter's place: its BD-09 point, and the address that somebody typed or that was found there. */
export interface Placed {
  gpspoint: string
  surveyAddress: string
}

/** Where the phone is; nothing without a fix. The point counts even if nobody knows its address. */
export async function placeHere(): Promise<Placed | undefined> {
  const fix = await getLocation({ type: 'gcj02', timeout: 5000 }).catch(() => undefined)
  if (!fix) return undefined
  const gpspoint = pointText(gcj02ToBd09(fix))
  rememberPoint(gpspoint)
  const found = await addressAt(fix).catch(() => undefined)
  return { gpspoint, surveyAddress: found?.address ?? '' }
}

/** Takes the place anew. An address that can't be found stays as it was typed. */
export const placedHere: Aid<Placed> = {
  icon: 'place',
  async bring(placed) {
    const here = await withLoading('获取位置中...', placeHere)
    if (!here) return void toast(NO_POSITION)
    placed.gpspoint = here.gpspoint
    return here.surveyAddress || undefined
  },
}

/** True once there is a point: the one taken before, or one of this moment. */
export async function isPlaced(placed: Placed): Promise<boolean> {
  placed.gpspoint ||= (await withLoading('获取位置中...', placeHere))?.gpspoint ?? ''
  if (!placed.gpspoint) toast(NO_POSITION)
  return placed.gpspoint !== ''
}
