import { alert, toast } from '@/platform/dialogs'
import {
  getLocation,
  knownLocationState,
  locationState,
  openLocationSettings,
} from '@/platform/location'
import { isAndroid } from '@/platform/phone'

type Pair = readonly [number, number]

/** A plane comparison in the unit of the coordinates; the edge counts as inside. */
export function pointInsideCircle(point: Pair, centre: Pair, radius: number): boolean {
  if (radius === 0) return false
  return (centre[0] - point[0]) ** 2 + (centre[1] - point[1]) ** 2 <= radius ** 2
}

/**
 * True when the phone's GPS is known to be off. The user is told at the same time; the answer
 * doesn't wait for him.
 */
export async function checkOpenGPSServiceByAndroid(): Promise<boolean> {
  if (!isAndroid() || (await locationState()) !== 'off') return false
  void askForGps()
  return true
}

async function askForGps() {
  await alert({ title: '提示', content: '为了更好的为您服务，请您打开您的GPS!' })
  // The phone may offer its own switch with a request, and that takes its user a moment.
  await getLocation({ timeout: 10_000 }).catch(() => {})
  if (knownLocationState() === 'off' && !(await openLocationSettings()))
    toast('请在手机的系统设置中打开定位服务')
}
