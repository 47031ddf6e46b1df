import { storage } from './storage'

const KEY = 'clockIsOff'
/** The time that a reply takes is no fault of the clock. */
const TOLERANCE = 10 * 60_000

/** Holds the phone's clock against the `Date` of a reply, which not every server shows to a page. */
export function compareClock(serverDate: string | undefined): void {
  const difference = Math.abs(Date.now() - Date.parse(serverDate ?? ''))
  if (Number.isNaN(difference)) return
  const isOff = difference > TOLERANCE
  if (isOff !== clockIsOff()) storage.remember(KEY, isOff || undefined)
}

/** As the last server found it, maybe before the network was lost. */
export const clockIsOff = (): boolean => storage.get(KEY) === true
