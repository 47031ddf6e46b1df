import { gcj02ToBd09 } from '@/platform/datum'
import { getLocation, type Fix } from '@/platform/location'
import { storage, storedText } from '@/platform/storage'

/** Where the last good point is kept. */
const LAST_POINT = 'ObtainPintGps'

/** What a fix of longitude 0 and latitude 0 turns into: no position. */
const NO_FIX = '0.0065,0.006'

/** What the user is told when the phone doesn't say where it is. */
export const NO_POSITION = '获取定位失败'
export const CHECK_POSITION = '请检查位置信息状态！'

/** What the user is told of a meter that nobody has placed. */
export const NO_METER_PLACE = '该水表暂无位置信息'

/** "longitude,latitude", with all the digits that the numbers have. */
export const pointText = (fix: Fix): string => `${fix.longitude},${fix.latitude}`

/** The point of a text "longitude,latitude"; undefined when it isn't exactly two numbers. */
export function pointOf(text: unknown): Fix | undefined {
  const [longitude, latitude] = /^-?\d+(\.\d+)?,-?\d+(\.\d+)?$/.test(String(text))
    ? String(text).split(',').map(Number)
    : []
  return latitude === undefined ? undefined : { longitude, latitude }
}

/** The last good BD-09 point of this phone, '' when there was none. */
export const lastPoint = (): string => storedText(LAST_POINT)

/** Keeps a point that the user picked: it is as good as a fix. */
export const rememberPoint = (point: string): void => storage.remember(LAST_POINT, point)

/** What the phone says of its place, as a BD-09 text: `NO_FIX` for a fix of zeros, '' when it says nothing in time. */
async function said(timeout = 10_000, maximumAge = 0): Promise<string> {
  try {
    const fix = await getLocation({ type: 'gcj02', timeout, maximumAge })
    const point = pointText(gcj02ToBd09(fix))
    if (point !== NO_FIX) rememberPoint(point)
    return point
  } catch {
    return ''
  }
}

/** Where the phone is now; '' without a fix in time. One of `maximumAge` milliseconds is fresh enough. */
export async function freshPoint(timeout?: number, maximumAge?: number): Promise<string> {
  const point = await said(timeout, maximumAge)
  return point === NO_FIX ? '' : point
}

/** The same, but for a fix of zeros the last good point stands in: such a phone knows no better today. */
export async function pointOnSite(timeout?: number): Promise<string> {
  const point = await said(timeout)
  return point === NO_FIX ? lastPoint() : point
}

/** Without a fix in time the last good one stands in, and '' when there is none: work goes on without a position. */
export const currentPoint = async (timeout?: number): Promise<string> =>
  (await freshPoint(timeout)) || lastPoint()
