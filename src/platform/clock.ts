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

const USE = 'daysUsed'
interface Use {
  days: number
  latest: string[]
}

/**
 * On how many days the app was used, today included. A clock that jumps adds one, however far it goes, and none when it
 * comes back to a day that it showed lately.
 */
export function daysUsed(): number {
  const { days, latest } = storage.get<Use>(USE) ?? { days: 0, latest: [] }
  const today = new Date().toDateString()
  if (latest.includes(today)) return days
  storage.remember(USE, { days: days + 1, latest: [today, ...latest].slice(0, 14) })
  return days + 1
}
