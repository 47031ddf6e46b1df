import { addressAt } from '@/api/geocoder'
import { atMost } from '@/common/atMost'
import { freshPoint, NO_POSITION, pointOf } from '@/common/position'
import { bd09ToGcj02 } from '@/platform/datum'
import { toast, withLoading } from '@/platform/dialogs'

/** A meter's place: its BD-09 point, and the address that somebody typed or that was found there. */
export interface Placed {
  gpspoint: string
  surveyAddress: string
}

/** The meter's point where the phone is; '' without a fix in time. */
export const pointHere = () => freshPoint(5000)

/** The first point of a text: a server may join several by "-". */
export const firstPoint = (points: string) => pointOf(points.split('-')[0])

/** The address at a point; '' when nobody knows it now. */
export async function addressOf(gpspoint: string): Promise<string> {
  const point = firstPoint(gpspoint)
  if (!point) return ''
  const found = addressAt(bd09ToGcj02(point)).catch(() => undefined)
  return (await atMost(5000, found))?.address ?? ''
}

/** Where the phone is. The point counts even if nobody knows its address. */
export async function placeHere(): Promise<Placed> {
  const gpspoint = await pointHere()
  return { gpspoint, surveyAddress: await addressOf(gpspoint) }
}

/** The same while the user waits, who hears if there is no fix. */
export async function waitForPlace(): Promise<Placed | undefined> {
  const here = await withLoading('获取位置中...', placeHere)
  if (here.gpspoint) return here
  toast(NO_POSITION)
  return undefined
}
