import { dictionary } from '@/common/dictionary'
import { waitForPoint } from '@/common/waitForPoint'
import { toast } from '@/platform/dialogs'
import { distance, type Fix } from '@/platform/location'

/** The earth as the office measures it, in metres. */
const EARTH_RADIUS = 6_378_137

/** Whole metres between a book's point and the reader; not a number when the point isn't one. */
export function metresFrom(point: string, here: Fix): number {
  const [longitude, latitude] = point.split(',').map(Number)
  const metres = distance({ longitude, latitude }, here, EARTH_RADIUS)
  // Rounded twice: 12.46 m are 12.5 m and so 13 m.
  return Math.round(Math.round(metres * 10) / 10)
}

/** Whether the reader stands near enough to the book's meters. He is told when he doesn't. */
export async function isNearBook(point: string | null): Promise<boolean> {
  if (!point?.includes(',')) {
    toast('未绑定GPS或绑定GPS错误')
    return false
  }
  const here = await waitForPoint()
  if (!here) {
    toast('定位失败，请重试')
    return false
  }
  const reach = Number(dictionary.kind('copyrange').at(-1)?.pam ?? 0)
  const outside = metresFrom(point, here) > reach
  if (outside) toast('您已超出抄表范围')
  return !outside
}
