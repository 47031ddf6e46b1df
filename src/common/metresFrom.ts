import { distance, type Fix } from '@/platform/location'

/** The earth as the office measures it, in metres. */
const EARTH_RADIUS = 6_378_137

/** What the reader is told who stands too far from the meters. */
export const TOO_FAR = '您已超出抄表范围'

/** Whole metres between a point "longitude,latitude" and the reader; not a number when the point isn't one. */
export function metresFrom(point: string, here: Fix): number {
  const [longitude, latitude] = point.split(',').map(Number)
  const metres = distance({ longitude, latitude }, here, EARTH_RADIUS)
  // Rounded twice: 12.46 m are 12.5 m and so 13 m.
  return Math.round(Math.round(metres * 10) / 10)
}
